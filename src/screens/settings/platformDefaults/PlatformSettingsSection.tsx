import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { ReadValue } from '#screens/catalogue/saving/savedField.ts';
import type {
  SelectedPlatformInSettings,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { platformSectionMarkOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import {
  type SettingsSavingPlace,
  useShownSettings,
} from '#screens/sellerSettings/useShownSettings.ts';
import { PlatformLoginButtonWithNotice } from '#screens/session/platformLogin/PlatformLoginButtonWithNotice.tsx';
import { feeRateTextOf, type PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { accountLineTextsOf } from '#screens/session/platformLogin/platformLogin.ts';
import type { CategoryAttributeMasterPort } from '../categoryAttributes/categoryAttributeCatalogPolicy.ts';
import {
  PlatformOtherOperations,
  type PlatformOtherOperationsPorts,
} from '../otherOperations/PlatformOtherOperations.tsx';
import { type PlatformRemovalPort, usePlatformRemoval } from '../platforms/usePlatformRemoval.ts';
import { isAutoRelistDefaultOffered } from './autoRelistDefault.ts';
import { BooleanListingFieldDefaultsEditor } from './BooleanListingFieldDefaultsEditor.tsx';
import { CategoryAttributeDefaultsEditor } from './CategoryAttributeDefaultsEditor.tsx';
import { IndependentListingToggle } from './IndependentListingToggle.tsx';
import { ListingFieldDefaultLines } from './ListingFieldDefaultLines.tsx';
import { shippingPayerForDefaultMethodChoicesOf } from './listingFieldDefaults.ts';
import { PlatformAutoRelistDefaultEditor } from './PlatformAutoRelistDefaultEditor.tsx';
import {
  PlatformShippingDefaultsEditor,
  type PlatformShippingPorts,
} from './PlatformShippingDefaultsEditor.tsx';
import { platformDefaultShippingConflictNoticeOf } from './platformShippingDefaults.ts';
import type { IndependentListingPort } from './useIndependentListingEdit.ts';
import type { ListingFieldDefaultPorts } from './useListingFieldDefaultLines.ts';
import type { PlatformAutoRelistPort } from './useSellerPlatformAutoRelistEdit.ts';
import {
  type PlatformPreferencePort,
  useSellerPlatformPreferenceEdit,
} from './useSellerPlatformPreferenceEdit.ts';

export type PlatformSettingsPorts = PlatformOtherOperationsPorts &
  PlatformShippingPorts &
  ListingFieldDefaultPorts & {
    readonly serverPort: PlatformRemovalPort &
      PlatformPreferencePort &
      PlatformAutoRelistPort &
      IndependentListingPort;
    readonly categoryAttributeMasterPort?: CategoryAttributeMasterPort;
    readonly platformLoginPort?: PlatformLoginPort | null;
  };

type PlatformSettingsSectionInputs = {
  readonly ports: PlatformSettingsPorts;
  readonly read: ReadValue<SellerSettings>;
  readonly savingPlace: SettingsSavingPlace;
  readonly platformCard: PlatformCard;
  /** By marketplace code. */
  readonly selectedPlatformNames: ReadonlyMap<string, string>;
  /** Gives the settings as they have been read again. */
  readonly onChanged: () => Promise<ReadRecord<SellerSettings>>;
  /** Null when this PC is the main PC, or none is chosen. */
  readonly otherOperatingDeviceName: string | null;
  readonly mainPcSettingsPath: string;
};

/** One marketplace: the seller's accounts and defaults there. */
export function PlatformSettingsSection(inputs: PlatformSettingsSectionInputs) {
  const { ports, read, platformCard, onChanged } = inputs;
  const { platformCode, platformName, stateText, isSelected } = platformCard;
  const removal = usePlatformRemoval(ports.serverPort, platformCard, onChanged);
  const platform = read.value.selectedPlatforms.find((one) => one.platformCode === platformCode);
  return (
    <section
      id={platformSectionMarkOf(platformCode)}
      aria-label={platformName}
      className={cn(surfaceClass, '@container/placement flex flex-col gap-5 p-4')}
    >
      <div className="flex items-start gap-3">
        <PlatformLogo platform={platformCard} isDecorative />
        <div className="flex min-w-0 flex-col gap-1">
          {stateText && <p className="text-sm font-medium text-warning">{stateText}</p>}
          {!isSelected && <p className="text-sm text-ink-faint">利用するフリマに選んでいません</p>}
          <Accounts platformCard={platformCard} />
        </div>
      </div>
      {/* The check takes up to two minutes, and only then the band above offers the login. */}
      {platformCard.loginStanding?.standing === PlatformLoginStanding.LOGIN_BEING_CHECKED &&
        ports.platformLoginPort &&
        inputs.otherOperatingDeviceName === null && (
          <PlatformLoginButtonWithNotice
            loginPort={ports.platformLoginPort}
            platformCode={platformCode}
          />
        )}
      {platform && <PlatformDefaults {...inputs} platform={platform} />}
      <PlatformOtherOperations
        ports={ports}
        platformCard={platformCard}
        selectedPlatformNames={inputs.selectedPlatformNames}
        removal={removal}
        onChanged={onChanged}
        otherOperatingDeviceName={inputs.otherOperatingDeviceName}
        mainPcSettingsPath={inputs.mainPcSettingsPath}
      />
    </section>
  );
}

function Accounts({ platformCard }: { readonly platformCard: PlatformCard }) {
  return (
    <div className="flex flex-col gap-1 text-sm">
      <p className="text-xs text-ink-faint">アカウント</p>
      {platformCard.accountLines.length === 0 && <p>ありません</p>}
      {platformCard.accountLines.map((line) => {
        const { accountText, stateText, isStateTextLeading } = accountLineTextsOf(
          line,
          platformCard,
        );
        const [firstText, secondText] = isStateTextLeading
          ? [stateText, accountText]
          : [accountText, stateText];
        return (
          <div key={line.platformAccountId}>
            <p className={cn(isStateTextLeading && 'font-medium text-warning')}>{firstText}</p>
            {secondText && <p className="text-xs text-ink-faint">{secondText}</p>}
          </div>
        );
      })}
    </div>
  );
}

function PlatformDefaults({
  ports,
  read,
  savingPlace,
  platform,
  onChanged,
}: PlatformSettingsSectionInputs & { readonly platform: SelectedPlatformInSettings }) {
  const { platformCode, platformName } = platform;
  const { selectedPlatforms, sellerCommonSettings } = read.value;
  const shownPreference = useShownSettings(
    savingPlace,
    `platform:${platformCode}`,
    { value: platform.sellerPlatformPreference, readingNumber: read.readingNumber },
    async () => {
      const { record, ...reading } = await onChanged();
      const platformNow = record?.selectedPlatforms.find(
        (one) => one.platformCode === platformCode,
      );
      return { ...reading, record: platformNow?.sellerPlatformPreference ?? null };
    },
  );
  const editing = useSellerPlatformPreferenceEdit(ports.serverPort, platform, shownPreference);
  const conflictLines = platformDefaultShippingConflictNoticeOf(platform);
  return (
    <>
      <div className="flex flex-col gap-1 text-sm">
        <p className="flex items-center gap-1 text-xs text-ink-faint">
          販売手数料
          <InfoHint label="販売手数料">販売利益の試算に使います。価格には使いません。</InfoHint>
        </p>
        <p className="tabular-nums">
          {feeRateTextOf(platform.sellerPlatformPreference.feeRateForEstimate)}
        </p>
      </div>
      <PlatformShippingDefaultsEditor
        ports={ports}
        platform={platform}
        shownPreference={shownPreference}
      />
      {conflictLines && (
        <div role="status" className="text-sm leading-6 text-warning">
          {conflictLines.map((line) => (
            <p key={line}>{line}</p>
          ))}
        </div>
      )}
      {isAutoRelistDefaultOffered(platform) && (
        <PlatformAutoRelistDefaultEditor
          serverPort={ports.serverPort}
          platform={platform}
          shownPreference={shownPreference}
        />
      )}
      <IndependentListingToggle
        serverPort={ports.serverPort}
        platform={platform}
        selectedPlatforms={selectedPlatforms}
        shownPreference={shownPreference}
      />
      <ListingFieldDefaultLines
        platformCode={platformCode}
        platformName={platformName}
        ports={ports}
        effectiveShippingPayer={shippingPayerForDefaultMethodChoicesOf(
          platform.defaultShippingPayerFollowingShippingMethod,
          shownPreference.settings.defaultShippingPayer,
          sellerCommonSettings.defaultShippingPayer,
        )}
        editing={editing}
      />
      <BooleanListingFieldDefaultsEditor platformCode={platformCode} editing={editing} />
      {ports.categoryAttributeMasterPort && (
        <CategoryAttributeDefaultsEditor
          masterPort={ports.categoryAttributeMasterPort}
          platformCode={platformCode}
          editing={editing}
        />
      )}
      {editing.notice && <ScreenNoticeLine notice={editing.notice} />}
    </>
  );
}
