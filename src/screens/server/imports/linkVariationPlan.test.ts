import { expect, test } from 'vitest';
import { planLinkVariationQuestions, settleLinkVariations } from './linkVariationPlan.ts';

const small = { variationId: 1, name: 'S', stock: 2 };
const large = { variationId: 2, name: null, stock: 0 };
const planOf = (
  variations: readonly (typeof small | typeof large)[],
  platformVariationNames: readonly (string | null)[] | null,
) =>
  planLinkVariationQuestions({
    externalItemId: 'm1',
    traits: { hasVariants: platformVariationNames !== null },
    targetProduct: { productId: 9, name: 'コート', variations },
    listingVariations: platformVariationNames && {
      isRead: true,
      variations: platformVariationNames.map((variationName, index) => ({
        externalVariationId: `v${index}`,
        variationName,
        quantity: 1,
      })),
    },
  });

test('what must be asked, and what is chosen beforehand', () => {
  expect(planOf([small], null)).toMatchObject({
    kind: 'FIXED',
    linkVariations: [{ externalVariantId: 'm1', variationId: 1 }],
  });
  expect(planOf([small, large], null)).toMatchObject({
    kind: 'ASK',
    hint: null,
    questions: [{ externalVariantId: 'm1', initialVariationId: null }],
  });
  const byVariation = planOf([small, large], [' S　', null]);
  expect(byVariation).toMatchObject({
    questions: [{ initialVariationId: 1 }, { initialVariationId: null }],
  });
  expect(byVariation).toHaveProperty('hint', expect.stringContaining('先に種類を追加'));
});

test('each variation is chosen once', () => {
  const plan = planOf([small, large], ['S', 'L']);
  if (!('questions' in plan)) throw new Error('nothing asked');
  const settledWith = (...ids: (number | null)[]) =>
    settleLinkVariations(plan.questions, new Map(ids.map((id, index) => [`v${index}`, id])));
  expect(settledWith(1, 2)).toMatchObject({ isSettled: true });
  expect(settledWith(1, null)).toMatchObject({ notice: { errorNumber: 'E-SCREEN-758' } });
  expect(settledWith(1, 1)).toMatchObject({ notice: { errorNumber: 'E-SCREEN-759' } });
});
