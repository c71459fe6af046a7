import { EllipsisIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Route, Routes } from 'react-router';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  PlatformMarkCorner,
  PlatformMarkFrame,
  PlatformMarkPictureTone,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { topBarOperationClass } from '#screens/kit/basics/buttonClasses.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';
import {
  useFrameCountsSharing,
  usePlatformAccountMarksSharing,
  useScreenTopBarSlot,
} from '#screens/navigation/screenTopBarSharing.tsx';
import { ScreenTopBarWithScreens } from './ScreenTopBar.tsx';

export const samples = declareScreenSamples('top-bar', '上の帯', [
  sampleScene(StandardSampleScene.EMPTY, '商品一覧・アカウントの印を読む前', () =>
    barAt('/screens/products', <main />),
  ),
  sampleScene(StandardSampleScene.TYPICAL, '売却', () => barAt('/screens/sales', <Sales />)),
  sampleScene(StandardSampleScene.EDGE, '商品の画面', () =>
    barAt('/screens/listing/7', <Product />),
  ),
]);

function barAt(path: string, screen: ReactNode) {
  return (
    <Routes location={path}>
      <Route
        path="*"
        element={
          <ScreenTopBarWithScreens onLogOut={() => {}} isLoggingOut={false}>
            {screen}
          </ScreenTopBarWithScreens>
        }
      />
    </Routes>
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

const COUNTS = {
  unresolvedNotificationCount: 5,
  saleAttentionCount: 12,
  unreadPlatformMessageCount: null,
};

function Sales() {
  useFrameCountsSharing(COUNTS);
  usePlatformAccountMarksSharing(MARKS);
  return <main />;
}

const PRODUCT_SLOT = {
  isScreenTitleHidden: true,
  besideTitle: <StatusBadge label="出品中" tone="success" />,
  trailingOperation: (
    <button type="button" aria-label="ほかの操作" className={topBarOperationClass}>
      <EllipsisIcon className="size-5" aria-hidden="true" />
    </button>
  ),
};

function Product() {
  useScreenTopBarSlot(PRODUCT_SLOT);
  usePlatformAccountMarksSharing(MARKS);
  return <main />;
}
