import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { platformFailureGuideOf } from '#screens/catalogue/guides/platformFailureGuide.ts';
import {
  type NoticeFollowUp,
  NoticeFollowUpKind,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import {
  PlatformLoginBandOperationKind,
  type PlatformLoginBandWords,
} from '#screens/catalogue/platformLogins/platformLoginBandWords.ts';
import type {
  PlatformLoginPort,
  PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import {
  platformLoginBandOf,
  platformLoginButtonOf,
} from '#screens/session/platformLogin/platformLogin.ts';
import { useLoginWindowOpening } from '#screens/session/platformLogin/useLoginWindowOpening.ts';
import { loggedOutPlatformOf } from '../platforms/platformLogout.ts';
import {
  type AccountAdditionPorts,
  useLoggedInAccountAddition,
} from './useLoggedInAccountAddition.ts';
import { usePlatformLogout } from './usePlatformLogout.ts';

export type PlatformLoginBandPorts = AccountAdditionPorts & {
  readonly platformLoginPort?: PlatformLoginPort | null;
  readonly platformLogoutPort?: PlatformLogoutPort | null;
};

export type PlatformLoginBandContext = {
  /** Reads the settings again. */
  readonly onChanged: () => unknown;
  /** By marketplace code. */
  readonly selectedPlatformNames: ReadonlyMap<string, string>;
  /** Null when this PC is the main PC, or none is chosen. */
  readonly otherOperatingDeviceName: string | null;
  readonly mainPcSettingsPath: string;
};

type BandOperation = NonNullable<PlatformLoginBandWords['operation']>;

type PlatformLoginBandInputs = {
  readonly ports: PlatformLoginBandPorts;
  readonly platformCard: PlatformCard;
  readonly bandContext: PlatformLoginBandContext;
};

/** What is wrong with the login at a marketplace, and the way out. Nothing while all is well. */
export function PlatformLoginBand({ ports, platformCard, bandContext }: PlatformLoginBandInputs) {
  const { platformLoginPort, platformLogoutPort } = ports;
  const { platformCode, loginStanding } = platformCard;
  const opening = useLoginWindowOpening(platformLoginPort, platformCode);
  const addition = useLoggedInAccountAddition(ports, platformCard, bandContext.onChanged);
  const logout = usePlatformLogout(
    platformLogoutPort,
    platformCode,
    loggedOutPlatformOf(platformLogoutPort, platformCard, bandContext.selectedPlatformNames),
  );
  const words = platformLoginBandOf(
    platformCard,
    {
      canOpenLogin: Boolean(platformLoginPort),
      canLogOut: Boolean(platformLogoutPort),
      otherOperatingDeviceName: bandContext.otherOperatingDeviceName,
    },
    platformFailureGuideOf,
  );
  if (!words) return null;

  const addUnaddedAccount = {
    run: () => {
      const account = loginStanding?.unaddedAccount;
      if (account) void addition.addAccount(account);
    },
    isInProgress: addition.isAdding,
  };
  const runningOf = {
    [PlatformLoginBandOperationKind.LOG_IN]: {
      run: opening.openLogin,
      isInProgress: opening.isOpening,
    },
    [PlatformLoginBandOperationKind.ADD_ACCOUNT]: addUnaddedAccount,
    [PlatformLoginBandOperationKind.TAKE_OVER_ACCOUNT]: addUnaddedAccount,
    [PlatformLoginBandOperationKind.LOG_OUT]: {
      run: logout.logOut,
      isInProgress: logout.isLoggingOut,
    },
  };
  const followUpOf = ({ kind, label }: BandOperation): NoticeFollowUp => {
    if (kind === PlatformLoginBandOperationKind.OPEN_MAIN_PC_SETTINGS) {
      const screenPath = bandContext.mainPcSettingsPath;
      return { kind: NoticeFollowUpKind.SCREEN_LINK, label, screenPath };
    }
    const isLogin = kind === PlatformLoginBandOperationKind.LOG_IN;
    const { run, isInProgress } = runningOf[kind];
    return {
      kind: NoticeFollowUpKind.OPERATION,
      label: isLogin ? platformLoginButtonOf(isInProgress).label : label,
      onPress: run,
      isInProgress,
    };
  };

  const notices = [opening.notice, addition.notice, logout.logoutNotice?.failureNotice];
  return (
    <div className="flex flex-col gap-2">
      <NoticeBand
        tone={NoticeBandTone.ATTENTION}
        text={words.text}
        supplement={words.supplement}
        isSupplementForWidePlacementOnly={false}
        pressing={
          words.operation
            ? {
                kind: NoticeBandPressingKind.FOLLOW_UPS,
                followUps: [followUpOf(words.operation)],
              }
            : { kind: NoticeBandPressingKind.NONE }
        }
      />
      {logout.logoutNotice?.doneText && (
        <p role="status" className="text-xs text-ink-soft">
          {logout.logoutNotice.doneText}
        </p>
      )}
      {notices.map(
        (notice) => notice && <ScreenNoticeLine key={notice.errorNumber} notice={notice} />,
      )}
    </div>
  );
}
