import type { ReactNode } from 'react';

/** For what a press brings up in a long window: beyond the edge nobody would see it. */
export function ShownInView({ children }: { readonly children: ReactNode }) {
  return <div ref={scrollToView}>{children}</div>;
}

function scrollToView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
