import { useState } from 'react';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { AccountAdditionDeclineButton } from '#screens/kit/platforms/AccountAdditionDeclineButton.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import { WindowInitialFocus } from '#screens/kit/windows/windowLooks.ts';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import {
  type AccountAdditionPorts,
  useLoggedInAccountAddition,
} from '#screens/settings/login/useLoggedInAccountAddition.ts';
import {
  type UnaddedAccount,
  type UnaddedAccountLine,
  UnaddedAccountLineState,
  unaddedAccountLineWordsOf,
  unaddedAccountNoticeOf,
  unaddedAccountNoticeWordsOf,
} from './unaddedAccountNoticePolicy.ts';
import type { AccountSettingsPort } from './usePlatformAccountMarks.ts';
import { useUnaddedAccountNoticeReading } from './useUnaddedAccountNoticeReading.ts';

export type UnaddedAccountNoticePorts = {
  readonly settingsPort: AccountSettingsPort & AccountAdditionPorts['serverPort'];
  readonly loggedInAccountPort: ScreenHost['loginReportedAccountQuestions'];
};

type UnaddedAccountNoticeWindowInputs = {
  readonly ports: UnaddedAccountNoticePorts;
  readonly declaredPlatforms: readonly DeclaredPlatform[];
  /** While something else needs the seller first. */
  readonly isHeldBack: boolean;
};

/** Opens by itself: what sells on an account that Selvio doesn't have may be bought twice. */
export function UnaddedAccountNoticeWindow({
  ports,
  declaredPlatforms,
  isHeldBack,
}: UnaddedAccountNoticeWindowInputs) {
  const { loginStandings, rereadAfterAddition } = useUnaddedAccountNoticeReading(
    ports.settingsPort,
    ports.loggedInAccountPort,
  );
  const [isWindowOpen, setIsWindowOpen] = useState(false);
  const [announcedAccounts, setAnnouncedAccounts] = useState<readonly UnaddedAccount[]>([]);
  const { shouldOpenWindow, accountsToAnnounce, lines } = unaddedAccountNoticeOf({
    loginStandings,
    declaredPlatforms,
    announcedAccounts,
    isWindowOpen,
    isHeldBack,
  });
  if (accountsToAnnounce.length > 0) {
    setAnnouncedAccounts([...announcedAccounts, ...accountsToAnnounce]);
  }
  if (shouldOpenWindow) setIsWindowOpen(true);
  if (lines.length === 0) return null;

  const { title, description, closingLabel, laterGuide } = unaddedAccountNoticeWordsOf(lines);
  const close = () => setIsWindowOpen(false);
  return (
    <OperationWindow
      isOpen={isWindowOpen}
      onClose={close}
      title={wholeCounts(title)}
      description={description}
      initialFocus={WindowInitialFocus.TITLE}
    >
      <ul className="divide-y divide-line rounded-xl border border-line">
        {lines.map((line) => (
          <AccountLine
            key={line.platformCode}
            line={line}
            ports={ports}
            onAdded={rereadAfterAddition}
          />
        ))}
      </ul>
      {laterGuide && <p className="mt-4 text-xs text-ink-faint">{laterGuide}</p>}
      <OperationWindowCloseActions onClose={close} closeLabel={closingLabel} />
    </OperationWindow>
  );
}

const CLASS_OF_STATE: Readonly<Record<UnaddedAccountLineState, string>> = {
  [UnaddedAccountLineState.OFFERED]: 'text-warning',
  [UnaddedAccountLineState.ADDED]: 'font-semibold text-success',
  [UnaddedAccountLineState.DECLINED]: 'text-ink-faint',
  [UnaddedAccountLineState.CHANGED]: 'text-ink-faint',
};

function AccountLine({
  line,
  ports: { settingsPort, loggedInAccountPort },
  onAdded,
}: {
  readonly line: UnaddedAccountLine;
  readonly ports: UnaddedAccountNoticePorts;
  readonly onAdded: () => Promise<void>;
}) {
  const { platformCode, platformName, externalAccountId, accountDisplayName, question } = line;
  const { accountText, stateText, additionLabel, hasDecline } = unaddedAccountLineWordsOf(line);
  const { isAdding, notice, addAccount } = useLoggedInAccountAddition(
    { serverPort: settingsPort, loggedInAccountPort },
    { platformCode, platformName },
    onAdded,
  );
  useWindowClosingHold(isAdding);
  const reportedQuestion = hasDecline
    ? loggedInAccountPort.readReportedAccountQuestion(platformCode)
    : null;
  return (
    <li className="flex flex-col gap-2 p-4">
      <div className="flex items-center gap-2">
        <PlatformLogo platform={line} isDecorative />
        <span className="flex min-w-0 flex-wrap items-baseline gap-x-2">
          <span className="font-medium">{platformName}</span>
          <span className="min-w-0 text-sm wrap-anywhere text-ink-soft">{accountText}</span>
        </span>
      </div>
      {stateText && (
        <p role="status" className={cn('text-sm leading-6', CLASS_OF_STATE[line.lineState])}>
          {stateText}
        </p>
      )}
      {additionLabel && question && (
        <div className="flex flex-wrap items-center gap-2">
          <button
            type="button"
            disabled={isAdding}
            aria-busy={isAdding}
            className={cn(
              hasDecline ? buttonPrimaryClass : buttonSecondaryClass,
              buttonSizeClass.medium,
            )}
            onClick={() =>
              addAccount({ externalAccountId, displayName: accountDisplayName, question })
            }
          >
            {isAdding ? '追加しています…' : additionLabel}
          </button>
          {reportedQuestion && (
            <AccountAdditionDeclineButton
              loggedInAccountPort={loggedInAccountPort}
              platformCode={platformCode}
              platformName={platformName}
              askedQuestion={reportedQuestion}
              label="追加しない"
            />
          )}
        </div>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
    </li>
  );
}
