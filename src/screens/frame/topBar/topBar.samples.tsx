import { EllipsisIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  PlatformMarkCorner,
  PlatformMarkFrame,
  PlatformMarkPictureTone,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { topBarOperationClass } from '#screens/kit/basics/buttonClasses.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';
import {
  usePlatformAccountMarksSharing,
  useScreenTopBarSlot,
} from '#screens/navigation/screenTopBarSharing.tsx';
import { HeadingBandNotice } from '#screens/product/heading/HeadingBandNotice.tsx';
import { ScreenTopBarWithScreens } from './ScreenTopBar.tsx';

export const samples = declareScreenSamples('top-bar', '上の帯', [
  sampleScene(StandardSampleScene.EMPTY, 'アカウントの印を読む前', () => barOver(null)),
  sampleScene(StandardSampleScene.TYPICAL, '一括の履歴', () => barOver(<BulkHistory />)),
  sampleScene(StandardSampleScene.EDGE, '商品の画面', () => barOver(<Product />)),
]);

function barOver(screen: ReactNode) {
  return (
    <ScreenTopBarWithScreens onLogOut={() => {}} isLoggingOut={false}>
      {screen}
    </ScreenTopBarWithScreens>
  );
}

const PLAIN_LOOK = {
  frame: PlatformMarkFrame.SOLID,
  corner: PlatformMarkCorner.NONE,
  pictureTone: PlatformMarkPictureTone.COLORED,
};
const LOGIN_LOOK = {
  ...PLAIN_LOOK,
  frame: PlatformMarkFrame.LOGIN_NEEDED,
  corner: PlatformMarkCorner.LOGIN,
};

const MARKS: readonly PlatformAccountMark[] = [
  ['MERCARI', 'メルカリ', '古着の花子'],
  ['MERCARI_SHOPS', 'メルカリShops', 'ログインが必要です'],
  ['RAKUMA', 'ラクマ', 'ログイン済み'],
  ['YAHOO_FURIMA', 'Yahoo!フリマ', 'ログイン済み'],
  ['YAHOO_AUCTION', 'Yahoo!オークション', 'ログイン済み'],
].map(([platformCode = '', platformName = '', stateText = '']) => {
  const isLoginNeeded = stateText === 'ログインが必要です';
  return {
    platform: { platformCode, platformName },
    loginStanding: isLoginNeeded
      ? PlatformLoginStanding.LOGIN_NEEDED
      : PlatformLoginStanding.LOGGED_IN,
    stateText,
    look: isLoginNeeded ? LOGIN_LOOK : PLAIN_LOOK,
    destination: '/screens/settings/platforms',
    opensLoginWindow: isLoginNeeded,
  };
});

const BULK_HISTORY_SLOT = {
  screenTitle: '一括の履歴',
  parentScreenPath: '/screens/products',
};

function BulkHistory() {
  useScreenTopBarSlot(BULK_HISTORY_SLOT);
  usePlatformAccountMarksSharing(useIsNarrowFrameWidth() ? null : MARKS);
  return null;
}

const PRODUCT_SLOT = {
  screenTitle: '出品',
  parentScreenPath: '/screens/products',
  isScreenTitleHidden: true,
  besideTitle: <StatusBadge label="出品中" tone="success" />,
  trailingOperation: (
    <>
      <button type="button" aria-label="ほかの操作" className={topBarOperationClass}>
        <EllipsisIcon className="size-5" aria-hidden="true" />
      </button>
      <HeadingBandNotice
        notice={{
          text: '商品を複製できませんでした。時間をおいてから、再度お試しください。',
          errorNumber: 'E-SERVERPORT-101',
        }}
      />
    </>
  ),
};

function Product() {
  useScreenTopBarSlot(PRODUCT_SLOT);
  usePlatformAccountMarksSharing(useIsNarrowFrameWidth() ? null : MARKS);
  return null;
}
