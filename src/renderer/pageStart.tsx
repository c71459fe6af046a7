import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { keepFocusOverDisabling } from '../screens/kit/basics/disabledFocus.ts';
import { keepFocusOverRemoval } from '../screens/kit/basics/removedFocus.ts';
import { countTapsAsClicks } from '../screens/kit/basics/tapCounts.ts';
import { failureTextOf } from '../shared/errors/failureTexts.ts';
import { preloadScreenTypeface } from './assets/fonts/preloadScreenTypeface.ts';

// Both windows load this page. Each loads only the scripts of its own half.

addEventListener('error', ({ error, message }) => logFailure('window error', error ?? message));
addEventListener('unhandledrejection', ({ reason }) => logFailure('unhandledrejection', reason));

const isExecutorWindow =
  windowBridge().executorWindow !== undefined &&
  new URLSearchParams(location.search).get('window') === 'executor';

if (isExecutorWindow) {
  startExecutor().catch((failure: unknown) => {
    console.error('[executor] 実行器の入口を始められなかった', failureTextOf(failure));
  });
} else {
  renderMainWindow();
}

async function startExecutor(): Promise<void> {
  const { startExecutorWindow } = await import('#renderer/executorWindow/startExecutorWindow.ts');
  await startExecutorWindow();
}

export async function renderMainWindow(): Promise<void> {
  preloadScreenTypeface();
  keepFocusOverDisabling();
  keepFocusOverRemoval();
  countTapsAsClicks();
  const [
    { createRoot },
    { ErrorBoundary },
    { MainWindowApp },
    { createSelvioAppScreenHost },
    { ScreenHostProvider },
  ] = await Promise.all([
    import('react-dom/client'),
    import('../screens/frame/appRoot/ErrorBoundary.tsx'),
    import('../screens/frame/appRoot/MainWindowApp.tsx'),
    import('../screens/frame/appRoot/selvioAppScreenHost.ts'),
    import('../screens/session/screenHost/useScreenHost.tsx'),
  ]);
  const root = document.getElementById('root');
  if (!root) throw new Error('The page has no element "root".');
  createRoot(root).render(
    <ErrorBoundary>
      <ScreenHostProvider screenHost={createSelvioAppScreenHost()}>
        <MainWindowApp />
      </ScreenHostProvider>
    </ErrorBoundary>,
  );
}

function logFailure(event: string, failure: unknown): void {
  console.error(`[renderer] ${event}`, failureTextOf(failure));
}
