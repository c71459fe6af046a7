import {
  type CompetingSales,
  CompetingTradeState,
} from '#screens/catalogue/notifications/doubleSaleAnswer.ts';
import { saleCancellationRegistered } from '#screens/catalogue/sales/saleRecords.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { type BodyReader, bodyAs, ScreenServerPort } from '../screenServerPort.ts';

/** The same piece was sold on several marketplaces, and the seller has cancelled a trade. */
export class SelvioDoubleSaleAnswerServer extends ScreenServerPort {
  readonly readCompetingSales = (notificationId: number) =>
    this.ask({
      operationId: 'read_competing_sales',
      get: `api/notifications/${notificationId}/competing-sales/`,
      readDoneBody: competingSalesOf,
    });

  readonly registerCancelledTradeChoice = (notificationId: number, saleId: number) =>
    this.ask({
      operationId: 'register_cancelled_trade_choice',
      post: `api/notifications/${notificationId}/choose-cancelled-trade/`,
      body: { sale_id: saleId },
      readDoneBody: bodyAs(saleCancellationRegistered),
    });
}

const competingSalesOf: BodyReader<CompetingSales> = (body, reading) => ({
  notificationId: reading.integerOf(body, 'notification_id'),
  isUnresolved: reading.booleanOf(body, 'is_unresolved'),
  unresolvedShortage: reading.integerOf(body, 'unresolved_shortage'),
  productId: reading.integerOf(body, 'product_id'),
  productName: reading.textOf(body, 'product_name'),
  variationName: reading.nullableTextOf(body, 'variation_name'),
  competingSales: objectsOf(reading, body, 'competing_sales').map((sale) => ({
    saleId: reading.integerOf(sale, 'sale_id'),
    platformCode: reading.textOf(sale, 'platform_code'),
    platformName: reading.textOf(sale, 'platform_name'),
    soldAt: reading.timeOf(sale, 'sold_at'),
    quantity: reading.integerOf(sale, 'quantity'),
    shortage: reading.integerOf(sale, 'shortage'),
    tradeState: reading.choiceOf(sale, 'trade_state', CompetingTradeState),
  })),
});
