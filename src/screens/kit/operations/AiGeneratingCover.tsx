import type { ReactNode } from 'react';

/** Lies over fields while their text is being generated. They still take presses and the focus. */
export function AiGeneratingCover({
  isGenerating,
  children,
}: {
  readonly isGenerating: boolean;
  readonly children: ReactNode;
}) {
  return (
    <div aria-busy={isGenerating} className="relative">
      {children}
      {isGenerating && (
        <div
          data-ai-generating-cover=""
          aria-hidden="true"
          className="pointer-events-none absolute inset-0 overflow-hidden rounded-lg bg-fill/60"
        >
          <div className="absolute inset-0 -translate-x-full animate-sheen bg-linear-to-r from-transparent from-50% via-white/80 via-75% to-transparent motion-reduce:hidden" />
        </div>
      )}
    </div>
  );
}
