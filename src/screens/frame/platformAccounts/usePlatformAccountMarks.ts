import { useEffect, useMemo } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import {
  SELLER_ATTENTION_READING_PAGING,
  SELLER_ATTENTION_READING_QUERY,
} from '#screens/catalogue/productList/sellerAttentionReading.ts';
import {
  type ReadingAnswer,
  RecordReading,
  readingAnswerOf,
} from '#screens/catalogue/saving/recordReading.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';
import {
  usePacedReread,
  useRereadOnScreenReturn,
} from '#screens/navigation/rereads/screenRereads.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import {
  useReportedPlatformLogins,
  useRereadOnReportedLoginChange,
} from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import {
  isThisMainPc,
  otherOperatingDeviceNameOf,
} from '#screens/settings/mainPc/platformOperatingDevice.ts';
import { useFrameReading } from '../notices/frameReading.ts';
import {
  PLATFORM_ACCOUNT_MARKS_READING_INTERVAL_MILLISECONDS,
  type PlatformAccountFacts,
  platformAccountMarksOf,
} from './platformAccountMarksPolicy.ts';

/** At a start and after a login to all of them, the marketplaces' reports come within moments. */
const LOGIN_REPORTS_PAUSE_MILLISECONDS = 500;

/** Reads what the seller sells on, and with which accounts. */
export type AccountSettingsPort = {
  readonly readSellerSettings: (
    screenOperation: ScreenOperation,
  ) => Promise<
    ServerAnswer<
      Omit<PlatformAccountFacts, 'sellerAttentions' | 'isOperatingDeviceElsewhere'> &
        Pick<SellerSettings, 'platformOperatingDevice'>
    >
  >;
};

export type PlatformAccountMarksPorts = {
  readonly settingsPort: AccountSettingsPort;
  readonly productListPort: {
    readonly readProductList: (
      query: ProductListQuery,
      paging: { readonly offset: number; readonly limit: number },
      screenOperation: ScreenOperation,
    ) => Promise<ServerAnswer<{ readonly sellerAttentions?: readonly Attention[] }>>;
  };
  readonly loggedInAccountPort: ScreenHost['loginReportedAccountQuestions'];
  readonly thisDevice: ScreenHost['thisDevice'];
};

/** Null until the server was read once. */
export function usePlatformAccountMarks(
  ports: PlatformAccountMarksPorts | null,
): readonly PlatformAccountMark[] | null {
  const reading = useMemo(
    () => ports && new RecordReading(() => readPlatformAccountFacts(ports)),
    [ports],
  );
  const { record, reread } = useFrameReading(reading);
  useEffect(() => void reread(), [reread]);
  useRepeatedReread(reread, PLATFORM_ACCOUNT_MARKS_READING_INTERVAL_MILLISECONDS);
  useRereadOnScreenReturn(reread);
  const loggedInAccountPort = ports?.loggedInAccountPort ?? null;
  useRereadOnReportedLoginChange(
    loggedInAccountPort,
    usePacedReread(LOGIN_REPORTS_PAUSE_MILLISECONDS, reread),
  );
  const reportedLoginByPlatformCode = useReportedPlatformLogins(
    loggedInAccountPort,
    record?.isMainPc,
  );
  return useMemo(
    () => record && platformAccountMarksOf({ ...record, reportedLoginByPlatformCode }),
    [record, reportedLoginByPlatformCode],
  );
}

async function readPlatformAccountFacts({
  settingsPort,
  productListPort,
  thisDevice,
}: PlatformAccountMarksPorts): Promise<
  ReadingAnswer<PlatformAccountFacts & { readonly isMainPc: boolean }>
> {
  const [settings, productList] = await Promise.all([
    settingsPort
      .readSellerSettings(ScreenOperation.OPEN_PRODUCT_LIST)
      .then((answer) => readingAnswerOf(answer)),
    productListPort
      .readProductList(
        SELLER_ATTENTION_READING_QUERY,
        SELLER_ATTENTION_READING_PAGING,
        ScreenOperation.OPEN_PRODUCT_LIST,
      )
      .then((answer) => readingAnswerOf(answer)),
  ]);
  if (!settings.isRead) return settings;
  if (!productList.isRead) return productList;
  const { selectedPlatforms, platformAccounts, platformOperatingDevice } = settings.record;
  const otherDeviceName = otherOperatingDeviceNameOf(
    platformOperatingDevice,
    thisDevice?.deviceId ?? null,
    new Date(),
  );
  return {
    isRead: true,
    record: {
      selectedPlatforms,
      platformAccounts,
      sellerAttentions: productList.record.sellerAttentions ?? [],
      isOperatingDeviceElsewhere: otherDeviceName !== null,
      isMainPc: isThisMainPc(platformOperatingDevice, thisDevice?.deviceId),
    },
  };
}
