import { Component, type ReactNode } from 'react';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';

type ScreenLoadingBoundaryInputs = { readonly screenPath: string; readonly children: ReactNode };

const RETRY_MILLISECONDS = 1000;

/** A page in a browser may lose the line before it has the scripts of the next screen. */
export class ScreenLoadingBoundary extends Component<
  ScreenLoadingBoundaryInputs,
  { failure: unknown }
> {
  override state = { failure: null as unknown }; // null until a screen fails
  #isShown = false;

  static getDerivedStateFromError(failure: unknown): { failure: unknown } {
    return { failure };
  }

  override componentDidMount(): void {
    this.#isShown = true;
    addEventListener('online', this.#reloadOnceReached);
  }

  override componentWillUnmount(): void {
    this.#isShown = false;
    removeEventListener('online', this.#reloadOnceReached);
  }

  override componentDidUpdate({ screenPath }: ScreenLoadingBoundaryInputs): void {
    const isAnotherScreen = screenPath !== this.props.screenPath;
    if (isAnotherScreen && this.state.failure !== null) this.setState({ failure: null });
  }

  /** Without a line the browser would be left with no page at all. */
  readonly #reloadOnceReached = async () => {
    if (this.state.failure === null || !this.#isShown) return;
    const isReached = await fetch(location.href).then(
      ({ ok }) => ok,
      () => false,
    );
    if (isReached) location.reload();
    // The first requests on a new line often fail.
    else setTimeout(this.#reloadOnceReached, RETRY_MILLISECONDS);
  };

  override render(): ReactNode {
    const { failure } = this.state;
    if (failure === null) return this.props.children;
    // A fault of the screen itself is not for this place.
    if (!loadingFailures.has(Object(failure))) throw failure;
    return (
      <div className="flex flex-col items-start gap-2 p-4">
        <ScreenNoticeLine notice={NOTICE} textSize="reading" />
        <RereadButton form={RereadButtonForm.WORD_AND_MARK} onReread={() => location.reload()} />
      </div>
    );
  }
}

const NOTICE = noticeOfFailedAnswer({ kind: ServerAnswerKind.NOT_REACHED });

const loadingFailures = new WeakSet<object>();
addEventListener('vite:preloadError', ({ payload }) => loadingFailures.add(payload));
