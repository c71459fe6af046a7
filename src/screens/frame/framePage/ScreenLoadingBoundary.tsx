import { Component, type ReactNode, useCallback, useEffect, useRef } from 'react';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';

type ScreenLoadingBoundaryInputs = { readonly screenPath: string; readonly children: ReactNode };

/** A page in a browser may lose the line before it has the scripts of the next screen. */
export class ScreenLoadingBoundary extends Component<
  ScreenLoadingBoundaryInputs,
  { failure: unknown }
> {
  override state = { failure: null as unknown }; // null until a screen fails

  static getDerivedStateFromError(failure: unknown): { failure: unknown } {
    return { failure };
  }

  override componentDidUpdate({ screenPath }: ScreenLoadingBoundaryInputs): void {
    const isAnotherScreen = screenPath !== this.props.screenPath;
    if (isAnotherScreen && this.state.failure !== null) this.setState({ failure: null });
  }

  override render(): ReactNode {
    const { failure } = this.state;
    if (failure === null) return this.props.children;
    // A fault of the screen itself goes on to the next boundary.
    if (!loadingFailures.has(Object(failure))) throw failure;
    return <LoadingFailure />;
  }
}

function LoadingFailure() {
  useReloadOnceLineIsBack();
  return (
    <div className="flex flex-col items-start gap-2 p-4">
      <ScreenNoticeLine notice={NOTICE} textSize="reading" />
      <RereadButton form={RereadButtonForm.WORD_AND_MARK} onReread={() => location.reload()} />
    </div>
  );
}

/** Tries the line itself, since the browser reports it too early: a reload without one would leave no page. */
function useReloadOnceLineIsBack(): void {
  const wasLineAway = useRef(false);
  const tryLine = useCallback(async () => {
    const isReached = await fetch(location.href).then(
      ({ ok }) => ok,
      () => false,
    );
    if (!isReached) wasLineAway.current = true;
    else if (wasLineAway.current && isNothingLostByReload()) location.reload();
  }, []);
  useEffect(() => void tryLine(), [tryLine]);
  useRepeatedReread(tryLine, LINE_TRYING_PAUSE_MILLISECONDS);
}

/** The reload comes without a press: it must stop no posting of photos, and make the browser ask nothing. */
function isNothingLostByReload(): boolean {
  return dispatchEvent(new Event('beforeunload', { cancelable: true }));
}

const LINE_TRYING_PAUSE_MILLISECONDS = 2000;

const NOTICE = noticeOfFailedAnswer({ kind: ServerAnswerKind.NOT_REACHED });

const loadingFailures = new WeakSet<object>();
addEventListener('vite:preloadError', ({ payload }) => loadingFailures.add(payload));
