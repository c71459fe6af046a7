import type { ReactNode } from 'react';
import { useScreenTopBarSlot } from '#screens/navigation/screenTopBarSharing.tsx';

export type PageHeadInputs = {
  readonly title: string;
  /** After the title, such as a count. */
  readonly besideTitle?: ReactNode;
  /** Ends the line, such as a button. */
  readonly trailingOperation?: ReactNode;
  readonly children?: ReactNode;
};

/** A screen's title line. On a narrow frame the main window's top bar shows all but the children. */
export function PageHead({ title, besideTitle, trailingOperation, children }: PageHeadInputs) {
  const isInTopBar = useScreenTopBarSlot({ besideTitle, trailingOperation });
  if (isInTopBar && !children) return null;
  // The children keep their place in both forms, and with it what the seller has opened in them.
  return (
    <header
      data-page-head={isInTopBar ? 'kept-content' : 'in-page'}
      className="flex min-h-8 flex-wrap items-center gap-x-3 gap-y-2"
    >
      {!isInTopBar && (
        <div className="flex min-w-0 items-center gap-2">
          <h1 className="min-w-0 text-lg font-semibold tracking-tight">{title}</h1>
          {besideTitle && <div className="shrink-0 whitespace-nowrap">{besideTitle}</div>}
        </div>
      )}
      {children}
      {!isInTopBar && trailingOperation && <div className="ml-auto">{trailingOperation}</div>}
    </header>
  );
}
