import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { FrameBandsReadingRequestProvider } from '#screens/navigation/frameBandsHandedDown.tsx';
import {
  AwaitingConfirmationKind,
  BulkImportDeclineReason,
} from '#screens/server/imports/importRecords.ts';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import { LinkCandidatesSection } from './LinkCandidatesSection.tsx';
import { SAMPLE_PRODUCT_TO_LINK, sampleIdLinkingPorts } from './sampleIdLinkingPorts.ts';

type ServerPort = IdLinkingPorts['serverPort'];

const done = async <DoneBody,>(doneBody: DoneBody) =>
  ({ kind: ServerAnswerKind.DONE, doneBody }) as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const button = (name: string) => page.getByRole('button', { name, exact: true });

function drawSection(
  serverPort: Partial<ServerPort>,
  { product = SAMPLE_PRODUCT_TO_LINK, roomAbove = '0' } = {},
) {
  const samplePorts = sampleIdLinkingPorts();
  const readLinkCandidates = vi.fn(samplePorts.serverPort.readLinkCandidates);
  const idLinkingPorts = {
    ...samplePorts,
    serverPort: { ...samplePorts.serverPort, readLinkCandidates, ...serverPort },
  };
  const readFrameBands = vi.fn();
  draw(
    <FrameBandsReadingRequestProvider value={readFrameBands}>
      <div style={{ paddingTop: roomAbove }}>
        <LinkCandidatesSection
          ports={{ idLinkingPorts }}
          product={product}
          onChanged={async () => {}}
        />
      </div>
    </FrameBandsReadingRequestProvider>,
  );
  return { readFrameBands, readLinkCandidates };
}

test('A listing is linked once each of its variations has its place; a lost start is sent again as the same', async () => {
  const startImport = vi
    .fn<ServerPort['startImport']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockImplementation(() =>
      done({
        bulkOperationId: 9,
        isAlreadyStarted: false,
        declinedItems: [
          {
            itemPosition: 0,
            declineReason: BulkImportDeclineReason.ACCOUNT_RELEASED,
            errorNumber: 'E-SERVER-700',
          },
        ],
      }),
    );
  const { readLinkCandidates } = drawSection({ startImport });
  await expect
    .element(page.getByText('メルカリShops・¥4,800・前に紐付いていた出品・色が違います'))
    .toBeVisible();
  await button('紐付ける').click();

  const window = page.getByRole('dialog', { name: '既存の商品に紐付ける' });
  const start = window.getByRole('button', { name: '紐付ける', exact: true });
  await expect
    .element(window.getByRole('combobox', { name: '「M」に紐付ける種類' }))
    .toHaveValue('1');
  await expect.element(start).toBeDisabled();
  await window.getByRole('combobox', { name: '「XL」に紐付ける種類' }).selectOptions('2');
  await window.getByLabelText('在庫 0 のまま出品を終える').click();
  await start.click();
  await expect.element(window.getByText(/E-SCREEN-101/)).toBeVisible();
  // The listing may have been linked although the answer got lost.
  expect(readLinkCandidates).toHaveBeenCalledTimes(2);
  await start.click();

  await expect.element(window).not.toBeInTheDocument();
  await expect.element(page.getByText(/アカウントを解除したフリマの出品です。/)).toBeVisible();
  expect(readLinkCandidates).toHaveBeenCalledTimes(3);
  const [lost, repeated] = startImport.mock.calls.map(([sent]) => sent);
  expect(repeated).toEqual(lost);
  expect(lost?.importItems[0]?.importRequests[0]).toMatchObject({
    externalItemId: 'shop-1',
    linkTargetProductId: 7,
    linkVariations: [
      { externalVariantId: 'm', variationId: 1 },
      { externalVariantId: 'xl', variationId: 2 },
    ],
  });
});

test('A link that comes to nothing later is told where it was ordered, and can be ordered again', async () => {
  const { readFrameBands, readLinkCandidates } = drawSection({
    startImport: () => done({ bulkOperationId: 9, isAlreadyStarted: false, declinedItems: [] }),
    readBulkImportItems: () =>
      done({
        isFinished: true,
        wasAborted: false,
        importItems: [
          {
            bulkOperationItemId: 1,
            targetName: 'デニム ジャケット',
            state: BulkOperationItemState.FAILED,
            worstOutcome: BulkOperationItemState.FAILED,
            worstOutcomeReason: null,
            errorNumber: 'E-RELINK-109',
          },
        ],
      }),
  });
  await button('紐付ける').click();
  const window = page.getByRole('dialog', { name: '既存の商品に紐付ける' });
  await window.getByRole('combobox', { name: '「XL」に紐付ける種類' }).selectOptions('2');
  await window.getByLabelText('在庫 0 のまま出品を終える').click();
  await window.getByRole('button', { name: '紐付ける', exact: true }).click();
  await expect.element(page.getByText(/2 回売れないように/)).toBeVisible();
  // The frame's bands tell how the link ends, also to a seller who has left the page by then.
  expect(readFrameBands.mock.lastCall).toMatchObject([{ bulkOperationId: '9', itemCount: 1 }]);
  // After the start, and once more after its end.
  await expect.poll(() => readLinkCandidates.mock.calls.length).toBe(3);
});

test('A link that waits for an answer is asked about here, but not what waits elsewhere', async () => {
  const questionAbout = (targetName: string, variationId: number) => ({
    importRequestId: variationId,
    targetName,
    platformCode: 'MERCARI_SHOPS',
    confirmationKind: AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH as const,
    linkQuantityMismatches: [
      { variationId, variationName: null, selvioStock: 1, platformQuantity: 3 },
    ],
  });
  drawSection({
    readAwaitingImportConfirmations: () =>
      done([questionAbout('靴', 90), questionAbout('ジャケット', 1)]),
  });
  await expect.element(page.getByText(/^「ジャケット」/)).toBeVisible();
  await expect.element(page.getByText('在庫と数量が違います')).toBeVisible();
  await expect.element(page.getByText(/^「靴」/)).not.toBeInTheDocument();
});

test('Nothing can be linked while the marketplaces are not known', async () => {
  const { detailPlatforms: _unknown, ...product } = SAMPLE_PRODUCT_TO_LINK;
  const { readLinkCandidates } = drawSection({}, { product });
  await expect.element(button('紐付ける')).toBeDisabled();
  await expect.element(page.getByText(/E-SCREEN-751/)).toBeVisible();
  await page.getByPlaceholder('商品名・商品 ID・URL').fill(' m123 ');
  await button('探す').click();
  expect(readLinkCandidates.mock.lastCall?.slice(0, 2)).toEqual([7, 'm123']);
});

test('The candidates are read once the seller comes to them', async () => {
  const { readLinkCandidates } = drawSection({}, { roomAbove: '200vh' });
  const heading = page.getByRole('heading', { name: 'ID 紐付け' });
  await expect.element(heading).toBeInTheDocument();
  // The browser tells what is in view with each picture that it draws.
  await twoFrames();
  expect(readLinkCandidates).not.toHaveBeenCalled();
  heading.element().scrollIntoView();
  await expect.element(button('紐付ける')).toBeVisible();
  expect(readLinkCandidates).toHaveBeenCalledOnce();
});

test('Candidates that could not be read come by themselves once the server is back', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { readLinkCandidates } = sampleIdLinkingPorts().serverPort;
  drawSection({
    readLinkCandidates: vi.fn(readLinkCandidates).mockResolvedValueOnce(NOT_REACHED),
  });
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  await vi.advanceTimersByTimeAsync(30_000);
  await expect.element(button('紐付ける')).toBeVisible();
  await expect.element(page.getByText(/E-SCREEN-101/)).not.toBeInTheDocument();
});

const twoFrames = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
