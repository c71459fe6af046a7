import { expect, test } from 'vitest';
import { AutoRelistChoice, autoRelistChoiceOffersOf } from './autoRelist.ts';

const { ENABLED, DISABLED, INHERIT } = AutoRelistChoice;

test.each<[Partial<Parameters<typeof autoRelistChoiceOffersOf>[0]>, string]>([
  [{ choiceBySellerDefault: DISABLED }, 'しない（既定）'],
  [{ choice: INHERIT }, 'する（既定）'],
  [{ choice: INHERIT, effectiveChoice: INHERIT }, '既定'],
  [{}, '既定'],
])("the first choice names the seller's default, known from %o", (autoRelist, label) => {
  const offers = autoRelistChoiceOffersOf({
    choice: ENABLED,
    effectiveChoice: ENABLED,
    ...autoRelist,
  });
  expect(offers[0]).toEqual({ choice: INHERIT, label });
});
