import { type ReactNode, useId } from 'react';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';

type SettingsSurfaceInputs = {
  readonly heading: string;
  /** Explains the heading. */
  readonly hint?: string;
  /** The word that the hint explains, when it isn't the heading. */
  readonly hintLabel?: string;
  readonly children: ReactNode;
};

/** One headed group of settings. */
export function SettingsSurface({
  heading,
  hint,
  hintLabel = heading,
  children,
}: SettingsSurfaceInputs) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className={surfaceClass}>
      <div className="flex items-center gap-1 px-4 pt-4 pb-2">
        <h2 id={headingId} className="text-sm font-semibold tracking-tight text-ink-soft">
          {heading}
        </h2>
        {hint && <InfoHint label={hintLabel}>{hint}</InfoHint>}
      </div>
      <div className="flex flex-col gap-4 px-4 pb-4">{children}</div>
    </section>
  );
}
