import { useEffect, useState } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { hasStockAnswers, NO_STOCK_ANSWERS, type StockAnswers } from './stockAnswers.ts';
import {
  fieldAnswersAfterChange,
  hasInputNoticeIn,
  hasShownVariationFieldAnswers,
  NO_FIELD_ANSWER,
  NO_SENT_ANSWERS,
  type SentAnswers,
  type VariationFieldAnswer,
  type VariationFieldAnswers,
  type VariationFieldIdentity,
  variationFieldIdentityTextOf,
} from './variationFieldAnswers.ts';

export type StockAnswerHolder = {
  readonly answers: StockAnswers;
  readonly showAnswers: (
    /** Why a change failed. */
    notice: CustomerNotice | null,
    infoLines?: readonly string[],
    /** Tells by a product read later that the change was made after all: the notice then goes. */
    isDoneOn?: (product: ProductDetail) => boolean,
  ) => void;
  readonly fieldAnswerOf: (field: VariationFieldIdentity) => VariationFieldAnswer;
  readonly hasFieldInputNotice: boolean;
  readonly showFieldInputNotice: (
    field: VariationFieldIdentity,
    inputNotice: CustomerNotice | null,
  ) => void;
  readonly showFieldSentAnswers: (field: VariationFieldIdentity, sentAnswers: SentAnswers) => void;
};

/**
 * Keeps what the fields of a section have to tell, for as long as the section is there: its lines may be
 * closed when an answer comes. Belongs to one product.
 */
export function useStockAnswerHolder({
  product,
  account,
  onAnswers,
  onFieldAnswer,
}: {
  readonly product: ProductDetail;
  readonly account: Pick<SavingAccount, 'tellDeclined' | 'tellUnsavedChange'>;
  /** Called when there is something to show. */
  readonly onAnswers?: () => void;
  readonly onFieldAnswer?: (field: VariationFieldIdentity) => void;
}): StockAnswerHolder {
  const [answers, setAnswers] = useState(NO_STOCK_ANSWERS);
  const [fieldAnswers, setFieldAnswers] = useState<VariationFieldAnswers>(new Map());
  const changeFieldAnswer = (
    field: VariationFieldIdentity,
    partialAnswer: Partial<VariationFieldAnswer>,
  ) => setFieldAnswers((known) => fieldAnswersAfterChange(known, field, partialAnswer));

  const show = (newAnswers: StockAnswers) => {
    setAnswers(newAnswers);
    if (hasStockAnswers(newAnswers)) onAnswers?.();
  };
  const failedChange = useFailedChange({
    record: product,
    account,
    showNotice: (notice) => show(notice ? { notices: [notice], infoLines: [] } : NO_STOCK_ANSWERS),
  });

  return {
    answers,
    showAnswers: (notice, infoLines = [], isDoneOn) => {
      if (notice) {
        failedChange.tell({ notice, isDoneOn });
        return;
      }
      failedChange.clear();
      show({ notices: [], infoLines });
    },
    fieldAnswerOf: (field) =>
      fieldAnswers.get(variationFieldIdentityTextOf(field)) ?? NO_FIELD_ANSWER,
    hasFieldInputNotice: hasInputNoticeIn(fieldAnswers),
    showFieldInputNotice: (field, inputNotice) => {
      changeFieldAnswer(field, { inputNotice });
      if (inputNotice) onFieldAnswer?.(field);
    },
    showFieldSentAnswers: (field, sentAnswers) => {
      changeFieldAnswer(field, { sentAnswers });
      if (hasShownVariationFieldAnswers(sentAnswers)) onFieldAnswer?.(field);
    },
  };
}

/** Shows why a field's text is refused where there is room for it, as long as the field is drawn. */
export function useInputNoticeInHolder(
  { showFieldInputNotice }: StockAnswerHolder,
  field: VariationFieldIdentity,
  inputNotice: CustomerNotice | null,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the notice alone comes and goes
  useEffect(() => {
    if (!inputNotice) return;
    showFieldInputNotice(field, inputNotice);
    return () => showFieldInputNotice(field, null);
  }, [inputNotice]);
}

/** What could not be saved stands there when the seller comes back to the page, and so does the reason. */
export function useKeptFailureInHolder(
  { fieldAnswerOf, showFieldSentAnswers }: StockAnswerHolder,
  field: VariationFieldIdentity,
  { account, fieldId }: SavingPlace,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: later failures tell themselves
  useEffect(() => {
    const notice = account.fieldOf(fieldId).unsavedNotice();
    if (!notice || fieldAnswerOf(field) !== NO_FIELD_ANSWER) return;
    showFieldSentAnswers(field, { ...NO_SENT_ANSWERS, notices: [notice] });
  }, []);
}
