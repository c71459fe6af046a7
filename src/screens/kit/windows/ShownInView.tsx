import type { ReactNode } from 'react';

/** For what a press brings up at the end of a long window: below the edge nobody would see it. */
export function ShownInView({ children }: { readonly children: ReactNode }) {
  return <div ref={scrollToView}>{children}</div>;
}

function scrollToView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
