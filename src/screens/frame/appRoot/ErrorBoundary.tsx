import { Component, type ErrorInfo, type ReactNode } from 'react';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { failureTextOf } from '#shared/errors/failureTexts.ts';

type Crash = { readonly failure: unknown } | null;

/** Stands in for a tree of screens that failed while it was drawn. */
export class ErrorBoundary extends Component<{ readonly children: ReactNode }, { crash: Crash }> {
  override state = { crash: null as Crash }; // null until a screen fails

  static getDerivedStateFromError(failure: unknown): { crash: Crash } {
    return { crash: { failure } };
  }

  override componentDidCatch(failure: unknown, { componentStack }: ErrorInfo): void {
    console.error('[ErrorBoundary] render crash', failureTextOf(failure), componentStack);
  }

  override render(): ReactNode {
    const { crash } = this.state;
    if (!crash) return this.props.children;
    return (
      <main className="flex min-h-dvh flex-col items-center justify-center gap-4 p-6 text-center">
        <h1 className="text-lg font-semibold">予期しないエラーが発生しました</h1>
        <p className="max-w-md leading-6 text-ink-soft">
          画面の再読み込みで復帰できることがあります。繰り返す場合はアプリを再起動してください。
        </p>
        <pre className="max-h-40 w-full max-w-xl overflow-auto rounded-lg bg-fill p-3 text-left text-xs whitespace-pre-wrap text-ink-faint">
          {failureTextOf(crash.failure)}
        </pre>
        <button
          type="button"
          className={`${buttonPrimaryClass} ${buttonSizeClass.large}`}
          onClick={() => location.reload()}
        >
          再読み込み
        </button>
      </main>
    );
  }
}
