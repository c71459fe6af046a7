import { expect, test } from 'vitest';
import {
  type AutoRelist,
  AutoRelistChoice,
  AutoRelistChoiceSource,
  autoRelistChoiceOffersOf,
} from './autoRelist.ts';

const { ENABLED, DISABLED, INHERIT } = AutoRelistChoice;

test.each<[Partial<AutoRelist>, string]>([
  [{ choiceBySellerDefault: DISABLED }, 'しない（既定）'],
  [{ choice: INHERIT }, 'する（既定）'],
  [{ choice: INHERIT, effectiveChoice: INHERIT }, '既定'],
  [{}, '既定'],
])("the first choice names the seller's default, known from %o", (autoRelist, label) => {
  const offers = autoRelistChoiceOffersOf({
    choice: ENABLED,
    effectiveChoice: ENABLED,
    source: AutoRelistChoiceSource.LISTING_SETTING,
    ...autoRelist,
  });
  expect(offers[0]).toEqual({ choice: INHERIT, label });
});
