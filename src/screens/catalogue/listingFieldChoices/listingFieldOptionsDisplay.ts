import * as z from 'zod/mini';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  SHIPPING_PAYER_TEXTS,
  settingTextOf,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** The listing fields that every marketplace lets choose from a list kept by the server. */
export enum ListingFieldOptionsField {
  CATEGORY = 'CATEGORY',
  SHIPPING_METHOD = 'SHIPPING_METHOD',
}

export enum ListingFieldOptionsDisplayKind {
  READING = 'READING',
  CHOOSABLE = 'CHOOSABLE',
  /** The marketplace has no such options. */
  NOT_CHOOSABLE = 'NOT_CHOOSABLE',
  NOT_READ = 'NOT_READ',
}

export type ListingFieldOptionsDisplay<Option> =
  | { readonly kind: ListingFieldOptionsDisplayKind.READING }
  | {
      readonly kind: ListingFieldOptionsDisplayKind.CHOOSABLE;
      readonly options: readonly Option[];
    }
  | {
      readonly kind:
        | ListingFieldOptionsDisplayKind.NOT_CHOOSABLE
        | ListingFieldOptionsDisplayKind.NOT_READ;
      readonly notice: CustomerNotice;
    };

export const shippingMethodOption = record({
  shippingMethod: z.string(),
  shippingMethodName: z.string(),
  shippingPayers: listOf(z.enum(['SELLER', 'BUYER'])),
});
export type ShippingMethodOption = RecordOf<typeof shippingMethodOption>;

/** Takes null until the options are answered. */
export function listingFieldOptionsDisplayOf<Option>(
  field: ListingFieldOptionsField,
  answer: ServerAnswer<readonly Option[]> | null,
  platformName: string,
): ListingFieldOptionsDisplay<Option> {
  if (!answer) return { kind: ListingFieldOptionsDisplayKind.READING };
  if (answer.kind !== ServerAnswerKind.DONE) {
    return {
      kind: ListingFieldOptionsDisplayKind.NOT_READ,
      notice: noticeOfFailedAnswer(answer, { platformName }),
    };
  }
  if (answer.doneBody.length === 0) {
    const { customerGuide, number } = NO_OPTIONS_ERROR_BY_FIELD[field];
    return {
      kind: ListingFieldOptionsDisplayKind.NOT_CHOOSABLE,
      notice: { text: customerGuide, errorNumber: number },
    };
  }
  return { kind: ListingFieldOptionsDisplayKind.CHOOSABLE, options: answer.doneBody };
}

export function shownShippingMethodsOf(
  options: readonly ShippingMethodOption[],
): readonly { readonly shippingMethod: string; readonly label: string }[] {
  return options.map(({ shippingMethod, shippingMethodName, shippingPayers }) => {
    const payerTexts = shippingPayers.map((payer) => settingTextOf(SHIPPING_PAYER_TEXTS, payer));
    return { shippingMethod, label: `${shippingMethodName}：${payerTexts.join('・')}` };
  });
}

const NO_OPTIONS_ERROR_BY_FIELD = {
  [ListingFieldOptionsField.CATEGORY]: BulkOperationScreenErrorNumber.BULK_CATEGORY_OPTIONS_NONE,
  [ListingFieldOptionsField.SHIPPING_METHOD]:
    BulkOperationScreenErrorNumber.BULK_SHIPPING_METHOD_OPTIONS_NONE,
};
