import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  confirmationOfItemsPlan,
  setAsideGroupsOf,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { ConfirmationCountSummary } from '#screens/kit/notices/ConfirmationCountSummary.tsx';

test('products that wait in another bulk operation count as chosen and left out', async () => {
  const { resultSummary, waitingProducts } = confirmationOfItemsPlan(
    {
      items: [{ productId: 1, targetName: '皿', declinedReason: null, errorNumber: null }],
      productsWaitingInOtherBulkOperation: [{ productId: 2, productName: '鉢' }],
      leftOutListingSwitches: [],
      applicableItemCount: 1,
    },
    [],
  );
  draw(
    <ConfirmationCountSummary
      choice={BulkOperationChoice.TRASH}
      summary={resultSummary}
      setAsideGroups={setAsideGroupsOf([], waitingProducts)}
    />,
  );
  await expect
    .element(page.getByText('選んだ 2 件のうち 1 件をゴミ箱に入れます').first())
    .toBeInTheDocument();
  await expect
    .element(page.getByRole('heading', { name: 'ゴミ箱に入れない 1 件' }))
    .toBeInTheDocument();
  await expect.element(page.getByText('鉢', { exact: true })).toBeInTheDocument();
});
