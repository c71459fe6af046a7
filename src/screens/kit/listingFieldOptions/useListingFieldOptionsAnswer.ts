import { useEffect, useState } from 'react';
import type { CategoryOption } from '#screens/catalogue/categories/categoryPaths.ts';
import type { ShippingMethodOption } from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';

/** Reads the lists that the server keeps for each marketplace. */
export type ListingFieldOptionsPort = {
  readonly readCategoryOptions: ReadOptions<CategoryOption>;
  readonly readShippingMethodOptions: ReadOptions<ShippingMethodOption>;
};

export type ReadOptions<Option> = (platformCode: string) => Promise<OptionsAnswer<Option>>;

type OptionsAnswer<Option> = ServerAnswer<readonly Option[]>;

/** Null until the answer for this marketplace has come. */
export function useListingFieldOptionsAnswer<Option>(
  platformCode: string,
  readOptions: ReadOptions<Option>,
): OptionsAnswer<Option> | null {
  const latestReadOptions = useLatestValue(readOptions);
  const [answered, setAnswered] = useState<{
    readonly platformCode: string;
    readonly answer: OptionsAnswer<Option>;
  } | null>(null);

  useEffect(() => {
    let isWanted = true;
    latestReadOptions.current(platformCode).then((answer) => {
      if (isWanted) setAnswered({ platformCode, answer });
    });
    return () => {
      isWanted = false;
      // The old answer must not show while the same marketplace is read again.
      setAnswered(null);
    };
  }, [platformCode, latestReadOptions]);

  return answered?.platformCode === platformCode ? answered.answer : null;
}
