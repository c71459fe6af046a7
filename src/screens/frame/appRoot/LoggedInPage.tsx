import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import { DownloadPageButton } from '#screens/session/login/DownloadPageButton.tsx';
import { executorWindowForSelvioLoginOf } from '#screens/session/screenHost/executorWindowForSelvioLogin.ts';
import {
  createWindowSelvioServerClient,
  windowServerMaintenance,
} from '#screens/session/screenHost/windowSelvioServerClient.ts';
import {
  endSelvioLoginInWindow,
  WINDOW_SELVIO_LOGIN_ENDING,
} from '#screens/session/selvioLoginEnding.ts';
import { updateRequiredStore } from '#screens/session/updateRequiredStore.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { useSelvioLogout } from './useSelvioLogout.ts';

const REREADING_MILLISECONDS = 15_000;

/** Says who is logged in. */
export function LoggedInPage() {
  const [executorWindowForLogin] = useState(() => executorWindowForSelvioLoginOf(windowBridge()));
  useEffect(() => executorWindowForLogin?.openExecutorWindowAfterLogin(), [executorWindowForLogin]);
  const { isLoggingOut, logOut } = useSelvioLogout({
    logoutPorts: {
      executorWindowForLogin,
      platformLogoutPort: null,
      selvioLoginEnding: WINDOW_SELVIO_LOGIN_ENDING,
    },
    savingAccounts: useSavingAccounts(),
    // No screen opens a marketplace login yet, so there is none to end.
    platformCodes: [],
    declaredPlatforms: [],
  });
  const [mailAddress, setMailAddress] = useState<string | null>(null);
  const read = useCallback(async () => {
    const readAddress = await readMailAddress();
    // A reading that fails may end after a later one that did not.
    if (readAddress !== null) setMailAddress(readAddress);
  }, []);
  useEffect(() => {
    if (mailAddress !== null) return;
    read();
    // Selvio starts with the PC, mostly before the network is there.
    const timer = setInterval(read, REREADING_MILLISECONDS);
    return () => clearInterval(timer);
  }, [mailAddress, read]);
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-4 p-6">
      <ServerNotices
        onReread={() => {
          windowServerMaintenance.endMaintenanceToReread();
          read();
        }}
      />
      <section className={`${surfaceClass} flex w-full max-w-sm flex-col items-center gap-6 p-8`}>
        <div className="flex flex-col items-center gap-1 text-center">
          <h1 className="text-xl font-semibold tracking-tight">Selvio</h1>
          <p className="text-ink-soft wrap-anywhere">
            {mailAddress === null ? 'ログインしています' : `${mailAddress} でログインしています`}
          </p>
        </div>
        <button
          type="button"
          disabled={isLoggingOut}
          className={`${buttonSecondaryClass} ${buttonSizeClass.large}`}
          onClick={logOut}
        >
          {isLoggingOut ? 'ログアウトしています…' : 'ログアウト'}
        </button>
      </section>
    </main>
  );
}

async function readMailAddress(): Promise<string | null> {
  const creation = createWindowSelvioServerClient(endSelvioLoginInWindow);
  if (!creation.isCreated) return null;
  const exchange = await creation.serverClient.send('GET', 'api/contact/defaults/', null);
  const { email }: Readonly<Record<string, unknown>> = exchange.isReached
    ? Object(exchange.answerBody)
    : {};
  return typeof email === 'string' ? email : null;
}

function ServerNotices({ onReread }: { readonly onReread: () => void }) {
  const updateRequired = useSyncExternalStore(
    updateRequiredStore.subscribe,
    updateRequiredStore.getSnapshot,
  );
  const isUnderMaintenance = useSyncExternalStore(
    windowServerMaintenance.listenForChange,
    windowServerMaintenance.isUnderMaintenance,
  );
  return (
    <>
      {updateRequired.required && (
        <div role="alert" className="flex flex-col items-center gap-2 text-warning">
          <p className="font-medium">Selvio の更新が必要です</p>
          <DownloadPageButton />
        </div>
      )}
      {isUnderMaintenance && (
        <div role="alert" className="flex flex-col items-center gap-2 text-warning">
          <p>{ScreenFrameErrorNumber.SERVER_UNDER_MAINTENANCE.customerGuide}</p>
          <button
            type="button"
            className={`${buttonSecondaryClass} ${buttonSizeClass.medium}`}
            onClick={onReread}
          >
            再読み込み
          </button>
        </div>
      )}
    </>
  );
}
