import { useEffect, useState } from 'react';
import {
  type CandidatesPort,
  categoryFitCheckOf,
  categoryFitNoticeOf,
  readCategoryFit,
} from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import type { ListingFieldInput } from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';

/** Warns of a value, such as a brand, that can't be listed in the chosen category. */
export function useCategoryFitNotice(
  /** Null where the field isn't searched. */
  port: CandidatesPort | null,
  {
    platformCode,
    platformName,
    fieldInput,
    ...entered
  }: {
    readonly platformCode: string;
    readonly platformName: string;
    readonly fieldInput: ListingFieldInput;
    readonly enteredText: string;
    readonly sellerDefaultText: string;
    readonly isNoneChosen: boolean;
    readonly categoryText: string;
  },
): CustomerNotice | null {
  const check = port && categoryFitCheckOf({ fieldInput, ...entered });
  const checkIdentity = JSON.stringify(check);
  const [read, setRead] = useState<
    ({ readonly checkIdentity: string } & Awaited<ReturnType<typeof readCategoryFit>>) | null
  >(null);
  const latest = useLatestValue({ port, check });
  const { fieldName, label: fieldLabel } = fieldInput;

  useEffect(() => {
    const drawn = latest.current;
    if (!drawn.port || !drawn.check) return;
    let isWanted = true;
    readCategoryFit(drawn.port, { platformCode, fieldName }, drawn.check).then((reading) => {
      if (isWanted) setRead({ checkIdentity, ...reading });
    });
    return () => {
      isWanted = false;
    };
  }, [checkIdentity, platformCode, fieldName, latest]);

  if (!check || read?.checkIdentity !== checkIdentity) return null;
  const { fit, valueName } = read;
  const { isSellerDefault } = check;
  return categoryFitNoticeOf(fit, { valueName, fieldLabel, platformName, isSellerDefault });
}
