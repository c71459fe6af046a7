import {
  BellIcon,
  HandCoinsIcon,
  HistoryIcon,
  ImportIcon,
  MessageSquareIcon,
  ReceiptJapaneseYenIcon,
  SettingsIcon,
  ShoppingBagIcon,
  SquarePenIcon,
} from 'lucide-react';
import { type ComponentType, lazy, Suspense } from 'react';
import { Navigate, Route, useLocation } from 'react-router';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { FrameCountKind } from '#screens/navigation/frameCounts.ts';
import { screenPathOfFormerAppPath } from '#screens/navigation/screenPaths/formerAppPaths.ts';
import {
  PRODUCT_SCREEN_PATH,
  PRODUCT_SCREEN_ROUTE_PATH,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  BULK_HISTORY_SCREEN_PATH,
  BULK_OPERATION_DETAIL_ROUTE_PATH,
  CONTACT_SCREEN_PATH,
  IMPORT_SCREEN_PATH,
  NOTIFICATION_SCREEN_PATH,
  PHOTO_UPLOAD_SCREEN_FRAME_PATH,
  PHOTO_UPLOAD_SCREEN_PATH,
  PLATFORM_MESSAGES_SCREEN_PATH,
  PRODUCT_LIST_SCREEN_PATH,
  SALES_SCREEN_PATH,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import { SETTINGS_SCREEN_PATH } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { ScreenTitleSwitchGroup } from '#screens/navigation/topBarPolicy.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { type FramedScreen, FramedScreenGroup } from '../navigation/framedScreen.ts';

const { NOTIFICATIONS_AND_SALES } = ScreenTitleSwitchGroup;

/** The first one opens at the start. Their order is that of the side bar and the phone's tabs. */
export const FRAMED_SCREENS: readonly FramedScreen[] = [
  {
    screenPath: PRODUCT_LIST_SCREEN_PATH,
    screenTitle: '商品一覧',
    page: lazy(async () => ({
      default: (await import('#screens/productList/ProductListScreenPage.tsx'))
        .ProductListScreenPage,
    })),
    phoneTabIcon: ShoppingBagIcon,
  },
  {
    screenPath: PHOTO_UPLOAD_SCREEN_PATH,
    screenTitle: '出品',
    page: lazy(async () => ({
      default: (await import('#screens/product/photoUpload/PhotoUploadPage.tsx')).PhotoUploadPage,
    })),
    phoneTabIcon: SquarePenIcon,
    alsoSelectedScreenPaths: [PRODUCT_SCREEN_PATH],
    alsoSelectedScreenParentPath: PRODUCT_LIST_SCREEN_PATH,
  },
  {
    screenPath: IMPORT_SCREEN_PATH,
    screenTitle: '取り込み',
    page: lazy(async () => ({
      default: (await import('#screens/import/ImportScreenPage.tsx')).ImportScreenPage,
    })),
    lineIcon: ImportIcon,
    screenGroup: FramedScreenGroup.OCCASIONAL,
  },
  {
    screenPath: NOTIFICATION_SCREEN_PATH,
    screenTitle: '通知',
    page: lazy(async () => ({
      default: (await import('#screens/notifications/NotificationScreenPage.tsx'))
        .NotificationScreenPage,
    })),
    phoneTabIcon: BellIcon,
    countMarkKind: FrameCountKind.UNRESOLVED_NOTIFICATIONS,
    titleSwitchGroup: NOTIFICATIONS_AND_SALES,
  },
  {
    screenPath: SALES_SCREEN_PATH,
    screenTitle: '売却',
    page: lazy(async () => ({
      default: (await import('#screens/sales/SalesScreenPage.tsx')).SalesScreenPage,
    })),
    lineIcon: HandCoinsIcon,
    countMarkKind: FrameCountKind.SALE_ATTENTIONS,
    phoneTabScreenPath: NOTIFICATION_SCREEN_PATH,
    titleSwitchGroup: NOTIFICATIONS_AND_SALES,
  },
  {
    screenPath: PLATFORM_MESSAGES_SCREEN_PATH,
    screenTitle: 'メッセージ',
    page: lazy(async () => ({
      default: (await import('#screens/messages/PlatformMessagesScreenPage.tsx'))
        .PlatformMessagesScreenPage,
    })),
    lineIcon: MessageSquareIcon,
    countMarkKind: FrameCountKind.UNREAD_PLATFORM_MESSAGES,
    phoneTabScreenPath: NOTIFICATION_SCREEN_PATH,
    titleSwitchGroup: NOTIFICATIONS_AND_SALES,
    isShownOnlyWithThisPc: true,
  },
  {
    screenPath: SETTINGS_SCREEN_PATH,
    screenTitle: '設定',
    page: lazy(async () => ({
      default: (await import('#screens/settings/SettingsScreenPage.tsx')).SettingsScreenPage,
    })),
    lineIcon: SettingsIcon,
    screenGroup: FramedScreenGroup.ACCOUNT,
    hasPagesBelow: true,
  },
  {
    screenPath: BULK_HISTORY_SCREEN_PATH,
    screenTitle: '一括の履歴',
    page: lazy(async () => ({
      default: (await import('#screens/bulkHistory/BulkHistoryScreenPage.tsx'))
        .BulkHistoryScreenPage,
    })),
    lineIcon: HistoryIcon,
    lineScreenPath: PRODUCT_LIST_SCREEN_PATH,
    moreSheetEntranceLabel: '一括の履歴を見る',
  },
  {
    screenPath: 'accounting',
    screenTitle: '会計',
    page: lazy(async () => ({
      default: (await import('#screens/accounting/AccountingScreenPage.tsx')).AccountingScreenPage,
    })),
    phoneTabIcon: ReceiptJapaneseYenIcon,
  },
];

/** Screens without a line of their own, opened from others. */
const FURTHER_PAGES = {
  [PRODUCT_SCREEN_ROUTE_PATH]: lazy(async () => ({
    default: (await import('#screens/product/ProductScreenPage.tsx')).ProductScreenPage,
  })),
  [BULK_OPERATION_DETAIL_ROUTE_PATH]: lazy(async () => ({
    default: (await import('#screens/bulkHistory/detail/BulkOperationDetailScreenPage.tsx'))
      .BulkOperationDetailScreenRoute,
  })),
  [CONTACT_SCREEN_PATH]: lazy(async () => ({
    default: (await import('../contact/ContactPage.tsx')).ContactPage,
  })),
};

/** The routes lie below the frame's root path. */
export function framedScreenRoutes() {
  return [
    ...FRAMED_SCREENS.map(({ hasPagesBelow, page, screenPath }) => (
      <Route
        key={screenPath}
        path={hasPagesBelow ? `${screenPath}/*` : screenPath}
        element={<PageOnceLoaded key={screenPath} page={page} />}
      />
    )),
    ...Object.entries(FURTHER_PAGES).map(([path, page]) => (
      <Route key={path} path={path} element={<PageOnceLoaded key={path} page={page} />} />
    )),
    <Route
      key={PRODUCT_SCREEN_PATH}
      path={PRODUCT_SCREEN_PATH}
      element={<Navigate to={PHOTO_UPLOAD_SCREEN_FRAME_PATH} replace />}
    />,
  ];
}

/**
 * Shows that a screen is being loaded, which may take a phone seconds. Otherwise the former screen would stay
 * meanwhile: the press would seem to do nothing, and what that screen still has to tell would be lost.
 */
function PageOnceLoaded({ page: Page }: { readonly page: ComponentType }) {
  if (useScreenHost().hostKind !== ScreenHostKind.WEB_SCREEN) return <Page />;
  return (
    <Suspense
      fallback={
        <div className="p-4">
          <ReadingCard text="読み込み中…" />
        </div>
      }
    >
      <Page />
    </Suspense>
  );
}

/** For every path outside the frame that has no page of its own. */
export function FormerAppPathRedirect() {
  const { pathname } = useLocation();
  return <Navigate to={screenPathOfFormerAppPath(pathname)} replace />;
}
