import { BundleListingObservedState } from '#executor/requests/bundleListingDetailsRequest.ts';
import {
  QuestionAfterCancellation,
  type SaleIntakeAwaitingAnswer,
  SaleIntakeAwaitingAnswerState,
  SaleIntakeStateAfterTreatingAsSold,
  type SoldSale,
} from '#screens/catalogue/sales/saleRecords.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  SoldSaleTradeState,
  StockReturnState,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { sampleCandidateOf } from '#screens/listingLinks/sampleLinkedProduct.ts';
import { NO_SCREEN_REREAD_TRIGGERS } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { SalesScreenPorts, SalesServerPort } from './salesScreenPorts.ts';

const MERCARI = { platformAccountId: 1, platformCode: 'MERCARI', platformName: 'メルカリ' };

export const done = async <DoneBody>(doneBody: DoneBody) =>
  ({ kind: ServerAnswerKind.DONE, doneBody }) as const;

export const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

export const refusedFor = (refusalReason: string) =>
  ({ kind: ServerAnswerKind.REFUSED, refusalReason, errorNumber: 'E-SALE-413' }) as const;

export function sampleSale(saleId: number, changes: Partial<SoldSale> = {}): SoldSale {
  return {
    ...MERCARI,
    saleId,
    productId: 7,
    productName: 'デニムジャケット',
    variationName: null,
    quantity: 1,
    soldPrice: 12_800,
    soldAt: new Date('2026-03-07T05:05:00Z'),
    tradeState: SoldSaleTradeState.IN_PROGRESS,
    cancellation: null,
    canRegisterReturn: false,
    tradeToMessage: null,
    ...changes,
  };
}

export function sampleSaleIntake(
  saleIntakeId: number,
  changes: Partial<SaleIntakeAwaitingAnswer> = {},
): SaleIntakeAwaitingAnswer {
  return {
    ...MERCARI,
    saleIntakeId,
    state: SaleIntakeAwaitingAnswerState.UNLINKED,
    externalItemId: `m${saleIntakeId}`,
    quantity: 1,
    soldPrice: 4800,
    firstSeenAt: new Date('2026-03-07T05:05:00Z'),
    listingTitle: 'マグカップ 2 個セット',
    product: null,
    ...changes,
  };
}

/** A server that takes every answer, and then lists what it listed before. */
export function sampleSalesPorts(
  sales: readonly SoldSale[] = [],
  saleIntakes: readonly SaleIntakeAwaitingAnswer[] = [],
  serverPort: Partial<SalesServerPort> = {},
): SalesScreenPorts {
  return {
    serverPort: {
      readSales: () => done({ sales: [...sales], totalCount: sales.length }),
      readSaleIntakesAwaitingAnswer: () => done([...saleIntakes]),
      searchLinkTargetCandidates: () =>
        done([sampleCandidateOf(7, 'デニムジャケット'), sampleCandidateOf(8, 'マグカップ')]),
      readLinkTargetProduct: (productId) =>
        done({
          productId,
          name: productId === 7 ? 'デニムジャケット' : 'マグカップ',
          variations: [
            { variationId: productId * 10, name: 'M', stock: 2 },
            ...(productId === 7 ? [{ variationId: 71, name: 'L', stock: 2 }] : []),
          ],
        }),
      linkSaleIntakeToProduct: () => done(null),
      linkSaleIntakeAsBundle: () => done(null),
      ignoreSaleIntake: () => done(null),
      treatSaleIntakeAsSold: () =>
        done({ saleIntakeState: SaleIntakeStateAfterTreatingAsSold.RECORDED }),
      registerSaleReturn: () =>
        done({
          saleCancellationId: 3,
          stockReturnState: StockReturnState.KEPT,
          returnedQuantity: 0,
          questionToUser: QuestionAfterCancellation.NONE,
        }),
      ...serverPort,
    },
    rereadTriggers: NO_SCREEN_REREAD_TRIGGERS,
    bundleListingReadingPort: {
      readBundleListing: async () => ({
        isRead: true,
        bundleListing: {
          observedState: BundleListingObservedState.SOLD,
          title: 'マグカップ 2 個セット',
          description: '2 個です。',
          price: null,
          condition: null,
          shipping: { payer: 'SELLER', duration: null, originPrefecture: null },
        },
      }),
    },
  };
}
