import { createPortal } from 'react-dom';
import { Link, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  WorkLineOpeningTargetKind,
  WorkLineTone,
} from '#screens/catalogue/bands/workProgressPolicy.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import {
  UnsavedWorkProvider,
  useReportUnsavedWork,
} from '#screens/navigation/leaving/unsavedWork.tsx';
import { DecidingOperationBand } from './DecidingOperationBand.tsx';
import { NoticeLinesBand } from './NoticeLinesBand.tsx';
import { WorkLine, type WorkLineInputs } from './WorkLine.tsx';

beforeEach(async () => {
  await page.viewport(1280, 800);
});

function OpenedScreen({ hasUnsavedWork = false }: { readonly hasUnsavedWork?: boolean }) {
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, hasUnsavedWork);
  return <output>{useLocation().pathname}</output>;
}

const line: WorkLineInputs = {
  lineLabel: '一括の進み具合',
  tone: WorkLineTone.SUCCESS,
  title: '価格変更',
  opening: {
    label: '見る',
    wideLabel: '一括の履歴を見る',
    target: { kind: WorkLineOpeningTargetKind.SCREEN, screenPath: '/history' },
  },
  operations: [
    { label: '続きを送る', onPress: () => {} },
    { label: '中止', onPress: () => {}, isWideOnly: true },
    { label: '三つ目', onPress: () => {} },
  ],
  dismissal: { label: '閉じる', onDismiss: () => {} },
};

test.each([false, true])(
  'a work line tells that it was followed (unsaved work: %s)',
  async (hasUnsavedWork) => {
    const onFollow = vi.fn();
    const opening = {
      ...line.opening,
      target: { kind: WorkLineOpeningTargetKind.SCREEN, screenPath: '/history', onFollow } as const,
    };
    draw(
      <UnsavedWorkProvider ask={askConfirmation}>
        <WorkLine {...line} opening={opening} />
        <OpenedScreen hasUnsavedWork={hasUnsavedWork} />
        <ConfirmDialogHost />
      </UnsavedWorkProvider>,
    );
    await page.getByRole('link', { name: '価格変更\u3000一括の履歴を見る' }).click();
    if (hasUnsavedWork) await page.getByRole('button', { name: '移動する' }).click();
    await expect.element(page.getByText('/history')).toBeVisible();
    expect(onFollow).toHaveBeenCalledTimes(hasUnsavedWork ? 0 : 1);
  },
);

test.each([
  [447, ['見る', '続きを送る']],
  [448, ['一括の履歴を見る', '続きを送る', '中止', '閉じる']],
])('a work line of %i px offers what has room', async (width, offered) => {
  draw(
    <div style={{ width }}>
      <WorkLine {...line} />
    </div>,
  );
  const offers = [...document.querySelectorAll<HTMLElement>('[data-opening-label], button')];
  const shown = offers.filter((offer) => offer.checkVisibility());
  expect(shown.map((offer) => offer.textContent || offer.ariaLabel)).toEqual(offered);
});

test('a link in the window of gathered notices is followed and closes the window', async () => {
  await page.viewport(375, 700);
  const content = (
    <>
      <Link to="/settings">ログインする</Link>
      {createPortal(<button type="button">線の窓</button>, document.body)}
    </>
  );
  draw(
    <>
      <NoticeLinesBand
        tone={NoticeBandTone.DANGER}
        bandLabel="要対応"
        summaryText="ログアウトされています。"
        detailLabel="詳しく"
        lines={[{ lineIdentity: 'login', content }]}
      />
      <OpenedScreen />
    </>,
  );
  const notices = page.getByRole('dialog', { name: '要対応' });
  await page.getByRole('button', { name: /詳しく/ }).click();
  page
    .getByText('線の窓')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await expect.element(notices).toBeVisible();
  await page.getByRole('link', { name: 'ログインする' }).click();
  await expect.element(notices).not.toBeInTheDocument();
  await expect.element(page.getByText('/settings')).toBeVisible();
});

test('a new notice does not open the window in which the last ones were read', async () => {
  const bandWith = (lineIdentities: readonly string[]) => (
    <NoticeLinesBand
      isOneLineOnWideWindow
      tone={NoticeBandTone.ATTENTION}
      bandLabel="要対応"
      summaryText="確かめてください。"
      detailLabel="詳しく"
      lines={lineIdentities.map((lineIdentity) => ({ lineIdentity, content: lineIdentity }))}
    />
  );
  const drawAnew = draw(bandWith(['在庫']));
  await page.getByRole('button', { name: /詳しく/ }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  drawAnew(bandWith([]));
  drawAnew(bandWith(['価格']));
  await expect.element(page.getByText('確かめてください。')).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a status that opens something can have an explanation too', async () => {
  const open = vi.fn();
  draw(
    <DecidingOperationBand
      status={{ text: '項目が足りません', hintText: '赤い欄を見てください。', onPress: open }}
      primaryOperation={{ label: '出品する', onPress: () => {} }}
    />,
  );
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect(open).toHaveBeenCalledOnce();
  await userEvent.tab();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('赤い欄を見てください。');
  await userEvent.keyboard('{Enter}');
  expect(open).toHaveBeenCalledOnce();
});
