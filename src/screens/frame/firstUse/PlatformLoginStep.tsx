import { useCallback, useSyncExternalStore } from 'react';
import type { AccountQuestion } from '#screens/catalogue/attentions/accountQuestions.ts';
import {
  listPlatformSetupOffers,
  PlatformSetupOffer,
} from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import {
  SETUP_OFFER_LABELS,
  TAKEOVER_CONSEQUENCE_TEXTS,
} from '#screens/catalogue/product/productScreenWords.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { AccountAdditionDeclineButton } from '#screens/kit/platforms/AccountAdditionDeclineButton.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  windowPrimaryButtonClass,
  windowQuietDismissButtonClass,
  windowSecondaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import { PlatformLoginButtonWithNotice } from '#screens/session/platformLogin/PlatformLoginButtonWithNotice.tsx';
import {
  type AccountAdditionPorts,
  useLoggedInAccountAddition,
} from '#screens/settings/login/useLoggedInAccountAddition.ts';
import {
  LOGIN_ON_SELVIO_APP_GUIDE,
  PlatformLoginGuidance,
  type PlatformLoginLine,
} from './firstUseGuidancePolicy.ts';
import type { FirstUseGuidancePorts } from './firstUseGuidancePorts.ts';
import {
  type LoginWindowProgress,
  platformLoginLineGuideOf,
  platformLoginLineStateOf,
} from './firstUseLoginLinePolicy.ts';
import { OtherAccountLogin } from './OtherAccountLogin.tsx';

type LoginStepPorts = AccountAdditionPorts &
  Pick<FirstUseGuidancePorts, 'platformLoginPort' | 'platformLogoutPort' | 'loggedInAccountPort'>;

type PlatformLoginStepInputs = {
  readonly ports: LoginStepPorts;
  readonly loginLines: readonly PlatformLoginLine[];
  readonly loginWindowProgressOf: (platformCode: string) => LoginWindowProgress;
  readonly notice: CustomerNotice | null;
  readonly onLoginOpened: (platformCode: string) => void;
  readonly onReread: () => unknown;
  readonly onBack: () => void;
  readonly onNext: () => void;
};

export function PlatformLoginStep({
  ports,
  loginLines,
  loginWindowProgressOf,
  notice,
  onLoginOpened,
  onReread,
  onBack,
  onNext,
}: PlatformLoginStepInputs) {
  const { loggedInAccountPort } = ports;
  const selectedPlatformNames = new Map(
    loginLines.map(({ platformCode, platformName }) => [platformCode, platformName]),
  );
  const isAdditionAwaited = useLoggedInAccount(loggedInAccountPort, () =>
    loginLines.some(({ platformCode }) => loggedInAccountPort?.readAccountQuestion(platformCode)),
  );
  return (
    <>
      <div className="flex flex-col gap-3">
        <p className="leading-6">選んだフリマにログインします。ログインは後からでもできます。</p>
        <ul className={cn(surfaceClass, 'divide-y divide-line')}>
          {loginLines.map((line) => (
            <LoginLine
              key={line.platformCode}
              ports={ports}
              line={line}
              selectedPlatformNames={selectedPlatformNames}
              loginWindowProgress={loginWindowProgressOf(line.platformCode)}
              onLoginOpened={() => onLoginOpened(line.platformCode)}
              onReread={onReread}
            />
          ))}
        </ul>
        {notice && <ScreenNoticeLine notice={notice} />}
      </div>
      <WindowActionRow>
        <button type="button" onClick={onReread} className={windowQuietDismissButtonClass}>
          ログインの状態を読み直す
        </button>
        <button type="button" onClick={onBack} className={windowSecondaryButtonClass}>
          戻る
        </button>
        <button
          type="button"
          onClick={onNext}
          // A login is of no use until its account is added.
          className={isAdditionAwaited ? windowSecondaryButtonClass : windowPrimaryButtonClass}
        >
          次へ
        </button>
      </WindowActionRow>
    </>
  );
}

type LoginLineInputs = {
  readonly ports: LoginStepPorts;
  readonly line: PlatformLoginLine;
  readonly selectedPlatformNames: ReadonlyMap<string, string>;
  readonly loginWindowProgress: LoginWindowProgress;
  readonly onLoginOpened: () => void;
  readonly onReread: () => unknown;
};

function LoginLine({
  ports,
  line,
  selectedPlatformNames,
  loginWindowProgress,
  onLoginOpened,
  onReread,
}: LoginLineInputs) {
  const { platformCode, platformName, usedAccountName, guidance } = line;
  const accountQuestion = useLoggedInAccount(
    ports.loggedInAccountPort,
    () => ports.loggedInAccountPort?.readAccountQuestion(platformCode) ?? null,
  );
  // An account that Selvio doesn't have is logged in, whether the seller declined it or not.
  const isOtherLoggedIn = useLoggedInAccount(
    ports.loggedInAccountPort,
    () =>
      usedAccountName === null &&
      Boolean(ports.loggedInAccountPort?.readReportedAccountQuestion(platformCode)),
  );
  const logoutPort = isOtherLoggedIn ? ports.platformLogoutPort : undefined;
  const { statusText, notice } = platformLoginLineGuideOf(
    platformLoginLineStateOf({
      isAccountInUse: usedAccountName !== null,
      hasAskedAccountQuestion: isOtherLoggedIn,
      loginWindowProgress,
    }),
  );
  return (
    <li aria-label={platformName} className="flex gap-3 p-4">
      <PlatformLogo platform={line} isDecorative />
      <div className="flex min-w-0 grow flex-col gap-2">
        <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
          <div className="flex min-w-0 flex-col gap-1">
            <span className="font-medium">{platformName}</span>
            <span className="text-xs wrap-anywhere text-ink-faint">
              {`アカウント: ${usedAccountName ?? 'まだありません'}`}
            </span>
            <span
              role="status"
              className={cn(
                'text-xs font-medium empty:hidden',
                usedAccountName === null ? 'text-ink-soft' : 'text-success',
              )}
            >
              {statusText}
            </span>
          </div>
          {guidance === PlatformLoginGuidance.OPEN_LOGIN &&
            usedAccountName === null &&
            ports.platformLoginPort &&
            !logoutPort && (
              <PlatformLoginButtonWithNotice
                loginPort={ports.platformLoginPort}
                platformCode={platformCode}
                onLoginOpened={onLoginOpened}
              />
            )}
        </div>
        {notice && <ScreenNoticeLine notice={notice} />}
        {guidance === PlatformLoginGuidance.LOGIN_ON_SELVIO_APP && (
          <p className="text-xs text-ink-soft">{LOGIN_ON_SELVIO_APP_GUIDE}</p>
        )}
        <AccountOffers
          ports={ports}
          platform={line}
          accountQuestion={accountQuestion}
          onReread={onReread}
        />
        {logoutPort && (
          <OtherAccountLogin
            logoutPort={logoutPort}
            platformCode={platformCode}
            platformName={platformName}
            selectedPlatformNames={selectedPlatformNames}
          />
        )}
      </div>
    </li>
  );
}

/** Reads anew whenever the executor reports a login. */
function useLoggedInAccount<Read>(
  port: LoginStepPorts['loggedInAccountPort'],
  read: () => Read,
): Read {
  const listen = useCallback(
    (tell: () => void) => port?.listenForAccountQuestionChange(tell) ?? (() => {}),
    [port],
  );
  return useSyncExternalStore(listen, read);
}

type AccountOffersInputs = {
  readonly ports: LoginStepPorts;
  readonly platform: Pick<PlatformLoginLine, 'platformCode' | 'platformName'>;
  readonly accountQuestion: AccountQuestion | null;
  readonly onReread: () => unknown;
};

/** Adds the account with which the seller has just logged in. */
function AccountOffers({ ports, platform, accountQuestion, onReread }: AccountOffersInputs) {
  const { isAdding, notice, addAccount } = useLoggedInAccountAddition(ports, platform, onReread, {
    areConsequencesShown: true,
  });
  const offers = listPlatformSetupOffers({
    canAddPlatformAccount: true,
    askedAccountQuestion: accountQuestion,
    addedExternalAccountId: null,
  });
  if (!accountQuestion || offers.length === 0)
    return notice && <ScreenNoticeLine notice={notice} />;
  const { askedAccount, question } = accountQuestion;
  return (
    <div className="flex flex-col gap-2">
      {offers.map((offer) => (
        <div key={offer} className="flex flex-col gap-2">
          <div className="flex items-center gap-2">
            <button
              type="button"
              disabled={isAdding}
              onClick={() => addAccount({ ...askedAccount, question })}
              className={cn(
                offer === PlatformSetupOffer.ADD_PLATFORM_ACCOUNT
                  ? buttonPrimaryClass
                  : buttonSecondaryClass,
                buttonSizeClass.small,
                'min-w-0 whitespace-normal',
              )}
            >
              {`${SETUP_OFFER_LABELS[offer]}（${askedAccount.displayName}）`}
            </button>
            {offer === PlatformSetupOffer.ADD_PLATFORM_ACCOUNT && (
              <AccountAdditionDeclineButton
                loggedInAccountPort={ports.loggedInAccountPort}
                platformCode={platform.platformCode}
                platformName={platform.platformName}
                askedQuestion={accountQuestion}
              />
            )}
          </div>
          {offer === PlatformSetupOffer.TAKE_OVER_PLATFORM_ACCOUNT && (
            <ul className="flex flex-col gap-1 text-xs leading-5 text-ink-soft">
              {TAKEOVER_CONSEQUENCE_TEXTS.map((text) => (
                <li key={text}>・{text}</li>
              ))}
            </ul>
          )}
        </div>
      ))}
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
