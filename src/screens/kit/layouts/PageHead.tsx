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
  if (isInTopBar) {
    return children ? (
      <div data-page-head="kept-content" className="flex flex-wrap items-center gap-2">
        {children}
      </div>
    ) : null;
  }
  return (
    <header
      data-page-head="in-page"
      className="flex min-h-8 flex-wrap items-center gap-x-3 gap-y-2"
    >
      <div className="flex min-w-0 items-center gap-2">
        <h1 className="min-w-0 text-lg font-semibold tracking-tight">{title}</h1>
        {besideTitle && <div className="shrink-0 whitespace-nowrap">{besideTitle}</div>}
      </div>
      {children}
      {trailingOperation && <div className="ml-auto">{trailingOperation}</div>}
    </header>
  );
}
