import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { MAIN_PC_SETTINGS_LINK_LABEL } from '#screens/catalogue/platformLogins/platformLoginBandWords.ts';
import type { PlatformLogoutPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import {
  type PlatformOtherOperation,
  PlatformOtherOperationKind,
  platformOtherOperationsOf,
} from '../platforms/platformOtherOperations.ts';
import {
  AccountRelinquishmentAction,
  type RelinquishmentPort,
} from './AccountRelinquishmentAction.tsx';
import { OtherOperationLine } from './OtherOperationLine.tsx';
import { PlatformLogoutAction } from './PlatformLogoutAction.tsx';

export type PlatformOtherOperationsPorts = {
  readonly serverPort: RelinquishmentPort;
  readonly platformLogoutPort?: PlatformLogoutPort | null;
};

type PlatformOtherOperationsInputs = {
  readonly ports: PlatformOtherOperationsPorts;
  readonly platformCard: PlatformCard;
  /** By marketplace code. */
  readonly selectedPlatformNames: ReadonlyMap<string, string>;
  readonly removal: {
    readonly isRemoving: boolean;
    readonly notice: CustomerNotice | null;
    readonly onRemove: () => unknown;
  };
  /** Reads the settings again. */
  readonly onChanged: () => unknown;
  /** Null when this PC is the main PC, or none is chosen. */
  readonly otherOperatingDeviceName: string | null;
  readonly mainPcSettingsPath: string;
};

const LABEL = 'そのほかの操作';

export function PlatformOtherOperations(inputs: PlatformOtherOperationsInputs) {
  const { ports, platformCard, otherOperatingDeviceName } = inputs;
  const operations = platformOtherOperationsOf(platformCard, {
    canLogOut: Boolean(ports.platformLogoutPort),
    otherOperatingDeviceName,
  });
  if (operations.length === 0) return null;
  return (
    <div className="flex flex-col gap-2">
      <p className="text-sm font-medium">{LABEL}</p>
      <SummaryLineList listLabel={LABEL} frame={SummaryListFrame.PANEL}>
        {operations.map((operation) => (
          <Operation key={keyOf(operation)} {...inputs} operation={operation} />
        ))}
      </SummaryLineList>
    </div>
  );
}

function Operation({
  operation,
  ports,
  platformCard,
  selectedPlatformNames,
  removal,
  onChanged,
  mainPcSettingsPath,
}: PlatformOtherOperationsInputs & { readonly operation: PlatformOtherOperation }) {
  const { label, description } = operation;
  switch (operation.kind) {
    case PlatformOtherOperationKind.LOG_OUT:
      return operation.isPressable ? (
        <PlatformLogoutAction
          logoutPort={ports.platformLogoutPort}
          platformCard={platformCard}
          selectedPlatformNames={selectedPlatformNames}
          description={description}
        />
      ) : (
        <OtherOperationLine
          label={label}
          description={description}
          isPressing={false}
          onPress={null}
        >
          <LinkConfirmingLeaving to={mainPcSettingsPath} className={buttonLinkClass}>
            {MAIN_PC_SETTINGS_LINK_LABEL}
          </LinkConfirmingLeaving>
        </OtherOperationLine>
      );
    case PlatformOtherOperationKind.RELINQUISH_ACCOUNT: {
      const { platformAccountId, accountText } = operation.accountLine;
      const { platformName } = platformCard;
      return (
        <AccountRelinquishmentAction
          serverPort={ports.serverPort}
          target={{ platformAccountId, relinquishedAccount: { platformName, accountText } }}
          description={description}
          onChanged={onChanged}
        />
      );
    }
    case PlatformOtherOperationKind.REMOVE_PLATFORM:
      return (
        <OtherOperationLine
          label={label}
          description={description}
          isPressing={removal.isRemoving}
          onPress={removal.onRemove}
        >
          {removal.notice && <ScreenNoticeLine notice={removal.notice} />}
        </OtherOperationLine>
      );
  }
}

function keyOf(operation: PlatformOtherOperation): string {
  return operation.kind === PlatformOtherOperationKind.RELINQUISH_ACCOUNT
    ? `${operation.kind}-${operation.accountLine.platformAccountId}`
    : operation.kind;
}
