import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { DoubtfulProducts } from './DoubtfulProducts.tsx';

test('a product that comes into question after others were left out is named, and not left out unseen', async () => {
  const itemOf = (productId: number, targetName: string) => ({
    productId,
    targetName,
    declinedReason: null,
    errorNumber: null,
  });
  draw(
    <DoubtfulProducts
      choiceText="売れた商品も変える"
      isDisabled={false}
      items={[itemOf(1, 'コート'), itemOf(2, '靴')]}
      uncheckedProductIds={[1]}
      warningText=""
      onChoose={() => {}}
    />,
  );
  await expect.element(page.getByRole('checkbox')).toBeChecked();
  await expect.element(page.getByText('コート 靴')).toBeVisible();
});
