import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { ReadValue } from '#screens/catalogue/saving/savedField.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import type { SellerTaxSetting } from '#screens/catalogue/settings/taxSetting.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ListWithPage } from '#screens/kit/layouts/ListWithPage.tsx';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { ScreenHeadingBand } from '#screens/kit/layouts/ScreenHeadingBand.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useRereadOnScreenReturn } from '#screens/navigation/rereads/screenRereads.ts';
import { FIRST_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { SETTINGS_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { useScreenTopBarSlot } from '#screens/navigation/screenTopBarSharing.tsx';
import { useSellerSettingsRecord } from '#screens/sellerSettings/useSellerSettingsRecord.ts';
import {
  type SettingsSavingPlace,
  useShownSettings,
} from '#screens/sellerSettings/useShownSettings.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { ContentTemplateSection } from './contentTemplates/ContentTemplateSection.tsx';
import { isThisMainPc } from './mainPc/platformOperatingDevice.ts';
import { ThisDeviceSection } from './mainPc/ThisDeviceSection.tsx';
import { settingsLineSummaryOf } from './pages/settingsLineSummary.ts';
import {
  appVersionLineOf,
  openedSettingsPageOf,
  SETTINGS_PAGE_GROUP_TITLES,
  SETTINGS_PAGE_TITLES,
  SettingsPage,
  settingsTopBandHeadingOf,
  shownSettingsPagesOf,
} from './pages/settingsPages.ts';
import { PlatformsAndAccountsPage } from './platforms/PlatformsAndAccountsPage.tsx';
import { PlatformsLineMarks } from './platforms/PlatformsLineMarks.tsx';
import {
  useOpenedPlatformCard,
  usePlatformSettingsCards,
} from './platforms/platformSettingsCards.ts';
import { useLoginWaitingAccountIds } from './platforms/useLoginWaitingAccountIds.ts';
import { PriceSettingsSection } from './prices/PriceSettingsSection.tsx';
import { SellerDefaultsSection } from './sellerDefaults/SellerDefaultsSection.tsx';
import { SETTINGS_PAGE_ICONS } from './settingsPageIcons.tsx';
import { createSettingsScreenPorts, type SettingsScreenPorts } from './settingsScreenPorts.ts';
import { TaxSettingSection } from './TaxSettingSection.tsx';
import { useSettingsRereadOnReportedLogin } from './useSettingsRereadOnReportedLogin.ts';

const SCREEN_TITLE = '設定';

/** The seller's settings: a list of pages beside the opened one. */
export function SettingsScreenPage({
  ports,
  listPath = SETTINGS_SCREEN_PATH_IN_FRAME,
}: {
  readonly ports?: SettingsScreenPorts;
  /** The path under which the pages lie. */
  readonly listPath?: string;
}) {
  return (
    <>
      <ScreenHeadingBand screenTitle={SCREEN_TITLE} parentScreenPath={FIRST_SCREEN_PATH_IN_FRAME} />
      <ScreenWithPorts ports={ports} createPorts={createSettingsScreenPorts}>
        {(usedPorts) => <Settings ports={usedPorts} listPath={listPath} />}
      </ScreenWithPorts>
    </>
  );
}

type SettingsInputs = { readonly ports: SettingsScreenPorts; readonly listPath: string };

function Settings({ ports, listPath }: SettingsInputs) {
  const { reading, savingPlace } = useSellerSettingsRecord(ports.serverPort);
  const { record, readingNumber, notice } = useRecordReading(reading, savingPlace.account);
  useSettingsRereadOnReportedLogin(ports.loggedInAccountPort, reading);
  // The seller may have changed them on another device meanwhile.
  useRereadOnScreenReturn(reading.reread);
  const versionLine = appVersionLineOf(ports.installedAppVersion ?? null);
  const version = versionLine && (
    <p className="text-center text-xs text-ink-faint">{versionLine}</p>
  );
  const failure = notice && <ReadingFailure notice={notice} onReread={reading.reread} />;
  if (record) {
    return (
      <>
        {failure && <div className="px-4 pt-4">{failure}</div>}
        <SettingsPages
          ports={ports}
          listPath={listPath}
          read={{ value: record, readingNumber }}
          savingPlace={savingPlace}
          onChanged={async () => {
            await reading.reread();
            return reading.latest();
          }}
          version={version}
        />
      </>
    );
  }
  return (
    <div className="flex flex-col gap-4 p-4">
      {failure ?? <ReadingCard text="設定を読み込み中…" />}
      {version}
    </div>
  );
}

type SettingsPagesInputs = SettingsInputs & {
  readonly read: ReadValue<SellerSettings>;
  readonly savingPlace: SettingsSavingPlace;
  /** Gives the settings as they have been read again. */
  readonly onChanged: () => Promise<ReadRecord<SellerSettings>>;
  readonly version: ReactNode;
};

function SettingsPages({
  ports,
  listPath,
  read,
  savingPlace,
  onChanged,
  version,
}: SettingsPagesInputs) {
  const { serverPort, thisDevice, contentTemplateServerPort, loggedInAccountPort } = ports;
  const { value: settings, readingNumber } = read;
  const reportedLoginByPlatformCode = useReportedPlatformLogins(
    loggedInAccountPort,
    isThisMainPc(settings.platformOperatingDevice, thisDevice?.deviceId),
  );
  const loginWaitingAccountIds = useLoginWaitingAccountIds(ports.productListPort, readingNumber);
  const platformCards = usePlatformSettingsCards(
    settings,
    reportedLoginByPlatformCode,
    loginWaitingAccountIds,
  );
  const openedCard = useOpenedPlatformCard(platformCards, listPath);
  const shownCommonSettings = useShownSettings(savingPlace, 'common', {
    value: settings.sellerCommonSettings,
    readingNumber,
  });
  const shownTaxSetting = useShownSettings<SellerTaxSetting>(savingPlace, 'tax', {
    value: settings,
    readingNumber,
  });
  const shownPages = shownSettingsPagesOf({
    hasThisDevice: thisDevice !== null,
    hasContentTemplates: contentTemplateServerPort !== undefined,
  });
  const openedPage = openedSettingsPageOf(useLocation(), listPath, shownPages);
  useScreenTopBarSlot(
    settingsTopBandHeadingOf({
      openedPage,
      openedPlatformName: openedCard?.platformName ?? null,
      listPath,
    }),
  );

  const contentOf: Readonly<Record<SettingsPage, () => ReactNode>> = {
    [SettingsPage.PLATFORMS]: () => (
      <PlatformsAndAccountsPage
        ports={ports}
        read={read}
        savingPlace={savingPlace}
        platformCards={platformCards}
        openedCard={openedCard}
        listPath={listPath}
        onChanged={onChanged}
      />
    ),
    [SettingsPage.MAIN_PC]: () =>
      thisDevice && (
        <ThisDeviceSection
          ports={ports}
          thisDevice={thisDevice}
          platformOperatingDevice={settings.platformOperatingDevice}
          platformCards={platformCards}
          onChanged={onChanged}
        />
      ),
    [SettingsPage.LISTING_DEFAULTS]: () => (
      <SellerDefaultsSection
        serverPort={serverPort}
        read={read}
        account={savingPlace.account}
        shownCommonSettings={shownCommonSettings}
      />
    ),
    [SettingsPage.PRICE]: () => (
      <PriceSettingsSection
        ports={ports}
        settings={settings}
        shownCommonSettings={shownCommonSettings}
        onChanged={onChanged}
      />
    ),
    [SettingsPage.CONTENT_TEMPLATES]: () =>
      contentTemplateServerPort && <ContentTemplateSection port={contentTemplateServerPort} />,
    [SettingsPage.TAX]: () => (
      <TaxSettingSection serverPort={serverPort} shownTaxSetting={shownTaxSetting} />
    ),
  };
  const entryOf = (page: SettingsPage) => {
    const { text, tone } = settingsLineSummaryOf(page, {
      settings,
      thisDeviceId: thisDevice?.deviceId ?? null,
      now: ports.clock.now(),
      reportedLoginByPlatformCode,
      loginWaitingAccountIds,
    });
    const Icon = SETTINGS_PAGE_ICONS[page];
    const summary = text && wholeCounts(text);
    return {
      pageName: page,
      title: SETTINGS_PAGE_TITLES[page],
      groupTitle: SETTINGS_PAGE_GROUP_TITLES[page],
      leading: <Icon aria-hidden="true" className="size-5 text-ink-faint" />,
      summary:
        page === SettingsPage.PLATFORMS ? (
          <span className="flex flex-col gap-1.5">
            <span>{summary}</span>
            <PlatformsLineMarks platformCards={platformCards} />
          </span>
        ) : (
          summary
        ),
      summaryTone: tone,
      isHeadingInContent: page === SettingsPage.PLATFORMS && openedCard !== null,
      renderPage: contentOf[page],
    };
  };
  return (
    <ListWithPage
      listTitle={SCREEN_TITLE}
      listPath={listPath}
      pages={shownPages.map(entryOf)}
      openedPageName={openedPage}
      listFooter={version}
    />
  );
}
