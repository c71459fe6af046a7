import { type FormEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import type { PlatformLogoutPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import {
  buttonLinkClass,
  buttonPrimaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Input, Label } from '#screens/kit/basics/Input.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { SELLER_ID_STORAGE_NAME } from '#screens/session/selvioLogin/selvioLogin.ts';
import { sellerIdOfToken } from '#screens/session/selvioSession/jwtReading.ts';
import { storeTokens } from '#screens/session/selvioSession/storedTokens.ts';
import {
  isUpdateRequiredStatus,
  readUpdateRequiredInfo,
  updateRequiredStore,
} from '#screens/session/updateRequiredStore.ts';
import { isMaintenanceAnswer } from '#shared/serverClient/serverMaintenance.ts';
import type { SelvioCredentials, SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import applicationIcon from '../../../../build/icons/icon.svg';
import { DownloadPageButton } from './DownloadPageButton.tsx';
import { qrCodeFailureTextOf } from './qrCodeFailure.ts';

/** What whoever leads to this screen can tell it. */
export type LoginScreenState = {
  /** Something typed was not saved when the login ended. */
  readonly isTypingLost: boolean;
};

/** The way into Selvio. */
export function ToolLogin({
  restartMainWindow = () => location.reload(),
  updateRequired = updateRequiredStore,
  onContact,
}: {
  readonly restartMainWindow?: () => void;
  readonly updateRequired?: typeof updateRequiredStore;
  /** For who can't log in. */
  readonly onContact?: () => void;
}) {
  const navigate = useNavigate();
  const { search, state } = useLocation();
  const { isTypingLost }: Partial<LoginScreenState> = Object(state);
  const qrCodeFailureText = qrCodeFailureTextOf(search);
  const { platformLogoutPort } = useScreenHost();
  // Kept over further attempts: nothing of the former seller may stay in memory.
  const isRestartDue = useRef(false);
  const usernameField = useRef<HTMLInputElement>(null);
  const passwordField = useRef<HTMLInputElement>(null);
  const [isLoggingIn, setIsLoggingIn] = useState(false);
  const [problem, setProblem] = useState<LoginProblem | null>(null);
  useStoredCredentials(usernameField, passwordField);

  const logIn = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (isLoggingIn) return;
    setIsLoggingIn(true);
    setProblem(null);
    const answer = await askHostToLogIn({
      username: usernameField.current?.value ?? '',
      password: passwordField.current?.value ?? '',
    });
    const isNextSeller = answer?.ok === true && isOfNextSeller(answer.accessToken);
    isRestartDue.current ||= isNextSeller;
    const newProblem =
      isNextSeller && !(await isFormerSellerLoggedOut(platformLogoutPort))
        ? LoginProblem.FORMER_SELLER_NOT_LOGGED_OUT
        : problemOfLogin(answer, updateRequired);
    if (newProblem === null) {
      if (isRestartDue.current) restartMainWindow();
      else navigate('/', { replace: true });
      return;
    }
    setIsLoggingIn(false);
    setProblem(newProblem);
    if (newProblem === LoginProblem.WRONG_CREDENTIALS) {
      passwordField.current?.focus();
      passwordField.current?.select();
    }
  };

  const isWrong = problem === LoginProblem.WRONG_CREDENTIALS;
  return (
    <main className="grid min-h-dvh place-items-center p-6">
      <form
        className={`${surfaceClass} flex w-full max-w-sm flex-col gap-5 p-8`}
        aria-labelledby="login-title"
        onSubmit={logIn}
      >
        <div className="mb-1 flex flex-col items-center gap-3">
          <img src={applicationIcon} alt="" className="size-12 rounded-xl" />
          <h1 id="login-title" className="text-xl font-semibold tracking-tight">
            Selvio にログイン
          </h1>
        </div>
        {qrCodeFailureText && <Notice text={qrCodeFailureText} />}
        {/* Names nothing of what was typed: the next seller may sit here already. */}
        {isTypingLost && (
          <Notice text="直前の入力を保存できませんでした。ログインした後に、もう一度入力してください。" />
        )}
        <div className="flex flex-col gap-1.5">
          <Label htmlFor="login-username">メールアドレス</Label>
          <Input
            ref={usernameField}
            id="login-username"
            name="username"
            type="email"
            autoComplete="username"
            autoFocus
            required
            readOnly={isLoggingIn}
            aria-invalid={isWrong}
            className="h-10"
          />
        </div>
        <div className="flex flex-col gap-1.5">
          <Label htmlFor="login-password">パスワード</Label>
          <Input
            ref={passwordField}
            id="login-password"
            name="password"
            type="password"
            autoComplete="current-password"
            required
            readOnly={isLoggingIn}
            aria-invalid={isWrong}
            aria-describedby="login-problem"
            className="h-10"
          />
        </div>
        <div className="flex flex-col">
          {/* Always there, since assistive technology announces what changes in it. */}
          <p
            id="login-problem"
            role="alert"
            className="text-sm leading-6 text-danger not-empty:mb-5"
          >
            {problem && PROBLEM_TEXTS[problem]}
          </p>
          {problem === LoginProblem.UPDATE_REQUIRED && (
            <div className="mb-5 grid">
              <DownloadPageButton store={updateRequired} />
            </div>
          )}
          <button
            type="submit"
            // Not disabled, so that it keeps the keyboard focus.
            aria-disabled={isLoggingIn}
            className={`${buttonPrimaryClass} ${buttonSizeClass.large} h-10 aria-disabled:opacity-60`}
          >
            {isLoggingIn ? 'ログインしています…' : 'ログイン'}
          </button>
          {onContact && (
            <button
              type="button"
              onClick={onContact}
              className={`${buttonLinkClass} mt-3 self-center`}
            >
              問い合わせ
            </button>
          )}
        </div>
      </form>
    </main>
  );
}

/** Fills in the last login, unless the seller was faster. */
function useStoredCredentials(
  usernameField: RefObject<HTMLInputElement | null>,
  passwordField: RefObject<HTMLInputElement | null>,
): void {
  useEffect(() => {
    const fill = (credentials: SelvioCredentials | null | undefined) => {
      const [username, password] = [usernameField.current, passwordField.current];
      if (!credentials || !username || !password || username.value || password.value) return;
      username.value = credentials.username;
      password.value = credentials.password;
    };
    windowBridge()
      .storedLoginCredentials?.()
      .then(fill, () => console.error('[toolLogin] 前のログインの控えを読めなかった'));
  }, [usernameField, passwordField]);
}

function Notice({ text }: { readonly text: string }) {
  return (
    <p role="status" className="rounded-lg bg-warning-ground p-3 text-sm leading-6 text-warning">
      {text}
    </p>
  );
}

enum LoginProblem {
  UPDATE_REQUIRED = 'UPDATE_REQUIRED',
  UNDER_MAINTENANCE = 'UNDER_MAINTENANCE',
  WRONG_CREDENTIALS = 'WRONG_CREDENTIALS',
  LOGIN_NOT_TAKEN = 'LOGIN_NOT_TAKEN',
  SERVER_NOT_REACHED = 'SERVER_NOT_REACHED',
  LOGIN_NOT_STORED = 'LOGIN_NOT_STORED',
  FORMER_SELLER_NOT_LOGGED_OUT = 'FORMER_SELLER_NOT_LOGGED_OUT',
}

const PROBLEM_TEXTS: Readonly<Record<LoginProblem, string>> = {
  UPDATE_REQUIRED: 'Selvio の更新が必要です。新しいバージョンに更新してからログインしてください。',
  UNDER_MAINTENANCE: ScreenFrameErrorNumber.SERVER_UNDER_MAINTENANCE.customerGuide,
  WRONG_CREDENTIALS: 'メールアドレスかパスワードが違います。',
  LOGIN_NOT_TAKEN: 'ログインできませんでした。時間をおいてから、再度お試しください。',
  SERVER_NOT_REACHED:
    'Selvio のサーバにつながりませんでした。時間をおいてから、再度お試しください。',
  LOGIN_NOT_STORED:
    'ログインをこの PC に保存できませんでした。ディスクの空きをご確認のうえ、再度お試しください。',
  FORMER_SELLER_NOT_LOGGED_OUT:
    '前のアカウントの仕事を止められなかったため、ログインできませんでした。時間をおいてから、再度お試しください。',
};

/** Whether the login that has expired on this PC was another seller's. */
function isOfNextSeller(accessToken: string): boolean {
  const formerSellerId = localStorage.getItem(SELLER_ID_STORAGE_NAME);
  return formerSellerId !== null && formerSellerId !== sellerIdOfToken(accessToken);
}

async function isFormerSellerLoggedOut(
  platformLogoutPort: PlatformLogoutPort | undefined,
): Promise<boolean> {
  // Loaded only here, since it knows all marketplaces, and the login screen has to open at once.
  const { logOutFormerSeller } = await import('#screens/session/selvioLogin/sellerChange.ts');
  return logOutFormerSeller(platformLogoutPort);
}

/** Takes the login; null when the seller is in. */
function problemOfLogin(
  answer: SelvioLoginAnswer | undefined,
  updateRequired: typeof updateRequiredStore,
): LoginProblem | null {
  if (!answer?.ok) {
    const httpStatus = answer?.httpStatus ?? null;
    if (isUpdateRequiredStatus(httpStatus)) {
      updateRequired.report(readUpdateRequiredInfo(answer?.answerBody));
      return LoginProblem.UPDATE_REQUIRED;
    }
    if (isMaintenanceAnswer(httpStatus, answer?.answerBody)) return LoginProblem.UNDER_MAINTENANCE;
    if (httpStatus === 400 || httpStatus === 401) return LoginProblem.WRONG_CREDENTIALS;
    return httpStatus === 403 || httpStatus === 429
      ? LoginProblem.LOGIN_NOT_TAKEN
      : LoginProblem.SERVER_NOT_REACHED;
  }
  try {
    storeTokens(answer);
    return null;
  } catch (failure) {
    console.error('[toolLogin] トークンを保存できなかった', failure);
    return LoginProblem.LOGIN_NOT_STORED;
  }
}

async function askHostToLogIn(
  credentials: SelvioCredentials,
): Promise<SelvioLoginAnswer | undefined> {
  try {
    return await windowBridge().selvioLogin?.(credentials);
  } catch {
    // The failure itself is not logged: it may name the credentials.
    console.error('[toolLogin] ログインを頼めなかった');
    return undefined;
  }
}
