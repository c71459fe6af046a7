import type { ReactNode } from 'react';

/** A list that fills a screen, with its operation band above it, or below it on a narrow screen. */
export function ScreenListWithBand({
  list,
  band,
}: {
  readonly list: ReactNode;
  readonly band: ReactNode;
}) {
  return (
    <div className="flex grow flex-col-reverse @pane/screen:flex-col">
      {band}
      <div className="grow">{list}</div>
    </div>
  );
}
