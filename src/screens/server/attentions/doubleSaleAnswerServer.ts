import { competingSales } from '#screens/catalogue/notifications/doubleSaleAnswer.ts';
import { saleCancellationRegistered } from '#screens/catalogue/sales/saleRecords.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

/** The same piece was sold on several marketplaces, and the seller has cancelled a trade. */
export class SelvioDoubleSaleAnswerServer extends ScreenServerPort {
  readonly readCompetingSales = (notificationId: number) =>
    this.ask({
      operationId: 'read_competing_sales',
      get: `api/notifications/${notificationId}/competing-sales/`,
      readDoneBody: bodyAs(competingSales),
    });

  readonly registerCancelledTradeChoice = (notificationId: number, saleId: number) =>
    this.ask({
      operationId: 'register_cancelled_trade_choice',
      post: `api/notifications/${notificationId}/choose-cancelled-trade/`,
      body: { sale_id: saleId },
      readDoneBody: bodyAs(saleCancellationRegistered),
    });
}
