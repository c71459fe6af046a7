import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import {
  confirmStoreSnapshot,
  settleConfirmation,
} from '#screens/kit/confirmDialog/confirmDialog.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { FrameBandsReadingRequestProvider } from '#screens/navigation/frameBandsHandedDown.tsx';
import { SavedSettings } from '#screens/sellerSettings/savedSettings.ts';
import { useShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { sampleSelectedPlatform, sampleSellerSettings } from '../sampleSellerSettings.ts';
import { PriceSettingsSection } from './PriceSettingsSection.tsx';

type Ports = Parameters<typeof PriceSettingsSection>[0]['ports'];

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const RAKUMA = sampleSelectedPlatform('RAKUMA', 'ラクマ', 1);
const TOO_CHEAP = {
  productId: 1,
  variationId: 1,
  listingSwitchId: 1,
  platformCode: 'RAKUMA',
  finalPrice: 100,
  shortageYen: 200,
  excessYen: 0,
};

const numbersOf = (productCount: number, listingPageCount: number) => ({
  productCount,
  listingPageCount,
  pricesOutsidePlatformRange: [],
});

type SectionInputs = {
  readonly settings: SellerSettings;
  readonly changedSince: Partial<SellerSettings>;
  readonly ports: Ports;
};

function Section({ settings, changedSince, ports }: SectionInputs) {
  const [place] = useState(() => ({
    account: new SavingAccount({ tellUnsaved: () => {} }),
    savedSettings: new SavedSettings(),
  }));
  const read = { value: settings.sellerCommonSettings, readingNumber: 0 };
  return (
    <PriceSettingsSection
      {...{ settings, ports }}
      shownCommonSettings={useShownSettings(place, 'common', read)}
      onChanged={async () => ({
        record: { ...settings, ...changedSince },
        readingNumber: 1,
        notice: null,
      })}
    />
  );
}

function drawSection(
  settings: Partial<SellerSettings>,
  serverPort: Partial<Ports['serverPort']>,
  initialPriceApplicationPort?: Ports['initialPriceApplicationPort'],
  changedSince: Partial<SellerSettings> = {},
) {
  const readFrameBands = vi.fn();
  draw(
    <FrameBandsReadingRequestProvider value={readFrameBands}>
      <Section
        settings={sampleSellerSettings({ selectedPlatforms: [RAKUMA], ...settings })}
        changedSince={changedSince}
        ports={{
          serverPort: createScriptedScreenPort<Ports['serverPort']>(serverPort),
          ...(initialPriceApplicationPort && { initialPriceApplicationPort }),
        }}
      />
    </FrameBandsReadingRequestProvider>,
  );
  return { readFrameBands };
}

const checkbox = page.getByRole('checkbox', { name: 'フリマ別価格を使う' });

test('a marketplace gets prices of its own without a question', async () => {
  const switchPlatformPrice = vi.fn(async () => DONE);
  drawSection({}, { switchPlatformPrice });
  await checkbox.click();
  await expect
    .poll(() => switchPlatformPrice)
    .toHaveBeenCalledExactlyOnceWith(true, 'フリマ別価格を使う');
});

test('the seller hears at once when a price by now would leave the range of its marketplace', async () => {
  const pricesOutsidePlatformRange = [TOO_CHEAP];
  drawSection({ isPlatformPriceEnabled: true }, {}, undefined, {
    platformPriceDisablingConfirmation: {
      productCount: 1,
      listingPageCount: 1,
      pricesOutsidePlatformRange,
    },
  });
  await checkbox.click();
  await expect.element(page.getByText('ラクマ: ¥100 は最低価格に ¥200 足りません')).toBeVisible();
  expect(confirmStoreSnapshot().open).toBe(false);
});

test('the prices are given up only when confirmed, and the server may still refuse', async () => {
  const switchPlatformPrice = vi.fn(async () => ({
    kind: ServerAnswerKind.REFUSED as const,
    refusalReason: 'PRICE_OUTSIDE_PLATFORM_RANGE_AFTER_DISABLING',
    errorNumber: 'E-9',
    pricesOutsidePlatformRange: [TOO_CHEAP],
  }));
  drawSection({ isPlatformPriceEnabled: true }, { switchPlatformPrice });
  const answerQuestion = async (isConfirmed: boolean) => {
    await checkbox.click();
    await expect.poll(() => confirmStoreSnapshot().open).toBe(true);
    settleConfirmation(isConfirmed);
  };
  await answerQuestion(false);
  await answerQuestion(true);
  await expect.element(page.getByText('ラクマ: ¥100 は最低価格に ¥200 足りません')).toBeVisible();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/先に基準価格を変更.*E-9/);
  await expect.element(checkbox).toBeChecked();
  expect(switchPlatformPrice).toHaveBeenCalledOnce();
});

test('a price that comes while the seller thinks is not given up unasked', async () => {
  const switchPlatformPrice = vi.fn(async () => DONE);
  const changedSince = { platformPriceDisablingConfirmation: numbersOf(1, 0) };
  drawSection({ isPlatformPriceEnabled: true }, { switchPlatformPrice }, undefined, changedSince);
  await checkbox.click();
  await expect.poll(() => confirmStoreSnapshot().options?.description).toMatch(/商品 1 件/);
  changedSince.platformPriceDisablingConfirmation = numbersOf(2, 0);
  settleConfirmation(true);
  await expect.poll(() => confirmStoreSnapshot().options?.description).toMatch(/商品 2 件/);
  expect(switchPlatformPrice).not.toHaveBeenCalled();
  // Only more products would be asked about again: a further listing takes no price along.
  changedSince.platformPriceDisablingConfirmation = numbersOf(2, 1);
  settleConfirmation(true);
  await expect.poll(() => switchPlatformPrice).toHaveBeenCalledOnce();
});

test('after a lost answer the initial price from before can be saved', async () => {
  const editInitialPriceAdjustment = vi.fn(async (): Promise<ServerAnswer<null>> => DONE);
  editInitialPriceAdjustment.mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  drawSection({ isPlatformPriceEnabled: true }, { editInitialPriceAdjustment });
  await page.getByRole('button', { name: /^ラクマ/ }).click();
  await page.getByRole('radio', { name: '割合で変える' }).click();
  await page.getByLabelText('割合（%）').fill('10');
  await page.getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await page.getByRole('radio', { name: '基準価格と同じ' }).click();
  await page.getByRole('button', { name: '保存' }).click();
  await expect
    .poll(() => editInitialPriceAdjustment)
    .toHaveBeenLastCalledWith('RAKUMA', null, expect.anything());
});

test('an initial price is saved also over another one that the phone has set since', async () => {
  const rakumaWith = (adjustmentValue: string) =>
    sampleSelectedPlatform('RAKUMA', 'ラクマ', 1, {
      initialPriceAdjustment: { kind: PriceAdjustmentKind.PERCENT, adjustmentValue },
    });
  const editInitialPriceAdjustment = vi.fn(async () => DONE);
  drawSection(
    { isPlatformPriceEnabled: true, selectedPlatforms: [rakumaWith('10')] },
    { editInitialPriceAdjustment },
    undefined,
    { selectedPlatforms: [rakumaWith('-20')] },
  );
  await page.getByRole('button', { name: /^ラクマ/ }).click();
  await page.getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(editInitialPriceAdjustment).toHaveBeenCalledExactlyOnceWith(
    'RAKUMA',
    { kind: 'PERCENT', adjustmentValue: '10' },
    expect.anything(),
  );
});

test('a new initial price goes to the existing products that the seller leaves ticked', async () => {
  const itemOf = (productId: number, declinedReason: BulkTargetDeclineReason | null = null) => ({
    productId,
    targetName: `商品 ${productId}`,
    declinedReason,
    errorNumber: null,
  });
  const itemsPlan = {
    items: [itemOf(1), itemOf(2), itemOf(3), itemOf(4, BulkTargetDeclineReason.PRODUCT_ON_SALE)],
    productsWaitingInOtherBulkOperation: [],
    leftOutListingSwitches: [],
    applicableItemCount: 3,
  };
  const applicationProductOf = (productId: number, isFinalPriceChanged: boolean) => ({
    productId,
    isFinalPriceChanged,
    hasPriceNotFollowingPreviousInitial: true,
  });
  const applicationProducts = [applicationProductOf(1, true), applicationProductOf(2, false)];
  const editInitialPriceAdjustment = vi.fn(async () => DONE);
  const startedOf = (isAlreadyStarted: boolean) => ({
    ...DONE,
    doneBody: { bulkOperationId: 1, isAlreadyStarted, itemsPlan },
  });
  const startBulkOperation = vi.fn(async (..._sent: readonly unknown[]) => startedOf(false));
  // From a window before this one. Since then the prices may have been changed.
  startBulkOperation.mockResolvedValueOnce(startedOf(true));
  const previewBulkOperation = vi.fn(
    async (): Promise<ServerAnswer<typeof itemsPlan>> => ({ ...DONE, doneBody: itemsPlan }),
  );
  previewBulkOperation.mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  const { readFrameBands } = drawSection(
    { isPlatformPriceEnabled: true },
    {
      editInitialPriceAdjustment,
      readInitialPriceApplicationProducts: async () => ({
        ...DONE,
        doneBody: [...applicationProducts],
      }),
    },
    { previewBulkOperation, startBulkOperation },
  );
  await page.getByRole('button', { name: /^ラクマ/ }).click();
  await page.getByRole('radio', { name: '割合で変える' }).click();
  await page.getByLabelText('割合（%）').fill('10');
  await expect.element(page.getByText('基準価格 3,980 円 → 4,380 円')).toBeVisible();
  await page.getByRole('button', { name: '保存' }).click();

  await page.getByRole('button', { name: 'もう一度数える' }).click();
  await expect.element(page.getByText(/^今ある商品 4 件のうち、印を付けた 2 件/)).toBeVisible();
  await expect.element(page.getByText('商品 4: 出品中の商品です。')).toBeVisible();
  await page.getByRole('checkbox', { name: '商品 1' }).click();
  applicationProducts.push(applicationProductOf(3, true));
  await page.getByRole('button', { name: '1 件に当てる' }).click();
  const changeNotice = page.getByText(/^価格が変わる商品か、その印が変わりました。/);
  await expect.element(changeNotice).toBeVisible();

  await page.getByRole('checkbox', { name: '商品 1' }).click();
  // Another PC has just begun to change it.
  const [first, ...otherItems] = itemsPlan.items;
  previewBulkOperation.mockResolvedValueOnce({
    ...DONE,
    doneBody: { ...itemsPlan, items: otherItems },
  });
  await page.getByRole('button', { name: '2 件に当てる' }).click();
  await expect
    .element(page.getByRole('checkbox', { name: first?.targetName }))
    .not.toBeInTheDocument();
  await expect.element(changeNotice).toBeVisible();
  expect(startBulkOperation).not.toHaveBeenCalled();
  await page.getByRole('button', { name: '1 件に当てる' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  expect(readFrameBands.mock.calls).toMatchObject([[{ bulkOperationId: '1', itemCount: 1 }]]);
  const adjustment = { kind: 'PERCENT', adjustmentValue: '10' };
  expect(editInitialPriceAdjustment).toHaveBeenCalledExactlyOnceWith(
    'RAKUMA',
    adjustment,
    expect.anything(),
  );
  expect(startBulkOperation.mock.calls[0]?.[0]).toMatchObject({
    operationParameters: {
      platformPriceChanges: { RAKUMA: { kind: 'ADJUST_FROM_BASE', adjustment } },
    },
    targetProducts: { kind: 'SELECTED', productIds: [3] },
  });
  const [before, anew, ...others] = startBulkOperation.mock.calls.map(([, requestId]) => requestId);
  expect(anew).not.toBe(before);
  expect(others).toEqual([]);
});
