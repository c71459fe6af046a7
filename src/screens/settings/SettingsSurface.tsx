import { type ReactNode, useId } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';

type SettingsSurfaceInputs = {
  /** Left out where the heading of the page says it. */
  readonly heading?: string;
  /** Explains the heading. */
  readonly hint?: string;
  /** The word that the hint explains, when it isn't the heading. */
  readonly hintLabel?: string;
  readonly children: ReactNode;
};

/** One headed group of settings. */
export function SettingsSurface({ heading, hint, hintLabel, children }: SettingsSurfaceInputs) {
  const headingId = useId();
  return (
    <section aria-labelledby={heading ? headingId : undefined} className={surfaceClass}>
      {heading && (
        <div className="flex items-center gap-1 px-4 pt-4">
          <h3 id={headingId} className="text-sm font-semibold tracking-tight text-ink-soft">
            {heading}
          </h3>
          {hint && <InfoHint label={hintLabel ?? heading}>{hint}</InfoHint>}
        </div>
      )}
      <div className={cn('flex flex-col gap-4 p-4', heading && 'pt-2')}>{children}</div>
    </section>
  );
}
