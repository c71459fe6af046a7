import { pagePathOf } from '#screens/catalogue/lists/listBesidePagePolicy.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { ReadValue } from '#screens/catalogue/saving/savedField.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { ListWithPageHeading, ListWithPageParentLink } from '#screens/kit/layouts/ListWithPage.tsx';
import type { SettingsSavingPlace } from '#screens/sellerSettings/useShownSettings.ts';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { PlatformLoginBand, type PlatformLoginBandPorts } from '../login/PlatformLoginBand.tsx';
import { otherOperatingDeviceNameOf } from '../mainPc/platformOperatingDevice.ts';
import { SETTINGS_PAGE_TITLES, SettingsPage } from '../pages/settingsPages.ts';
import {
  type PlatformSettingsPorts,
  PlatformSettingsSection,
} from '../platformDefaults/PlatformSettingsSection.tsx';
import { PlatformList } from './PlatformList.tsx';
import type { PlatformAdditionPort } from './usePlatformAddition.ts';

type PlatformsAndAccountsInputs = {
  readonly ports: PlatformSettingsPorts &
    PlatformLoginBandPorts & {
      readonly serverPort: PlatformAdditionPort;
      readonly thisDevice: { readonly deviceId: string } | null;
      readonly clock: { readonly now: () => Date };
    };
  readonly read: ReadValue<SellerSettings>;
  readonly savingPlace: SettingsSavingPlace;
  readonly platformCards: readonly PlatformCard[];
  /** Null shows the list of all marketplaces. */
  readonly openedCard: PlatformCard | null;
  readonly listPath: string;
  /** Gives the settings as they have been read again. */
  readonly onChanged: () => Promise<ReadRecord<SellerSettings>>;
};

export function PlatformsAndAccountsPage({ openedCard, ...inputs }: PlatformsAndAccountsInputs) {
  return openedCard ? (
    <PlatformPage key={openedCard.platformCode} {...inputs} platformCard={openedCard} />
  ) : (
    <PlatformList {...inputs} serverPort={inputs.ports.serverPort} />
  );
}

function PlatformPage({
  ports,
  read,
  savingPlace,
  platformCard,
  listPath,
  onChanged,
}: Omit<PlatformsAndAccountsInputs, 'openedCard'> & { readonly platformCard: PlatformCard }) {
  const { selectedPlatforms, platformOperatingDevice } = read.value;
  const surroundings = {
    onChanged,
    selectedPlatformNames: new Map(
      selectedPlatforms.map(({ platformCode, platformName }) => [platformCode, platformName]),
    ),
    otherOperatingDeviceName: otherOperatingDeviceNameOf(
      platformOperatingDevice,
      ports.thisDevice?.deviceId ?? null,
      ports.clock.now(),
    ),
    mainPcSettingsPath: pagePathOf(listPath, SettingsPage.MAIN_PC),
  };
  return (
    <>
      <ListWithPageParentLink
        to={pagePathOf(listPath, SettingsPage.PLATFORMS)}
        label={SETTINGS_PAGE_TITLES[SettingsPage.PLATFORMS]}
      />
      <ListWithPageHeading>{platformCard.platformName}</ListWithPageHeading>
      <PlatformLoginBand ports={ports} platformCard={platformCard} bandContext={surroundings} />
      <PlatformSettingsSection
        ports={ports}
        read={read}
        savingPlace={savingPlace}
        platformCard={platformCard}
        {...surroundings}
      />
    </>
  );
}
