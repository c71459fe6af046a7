import type { ReactNode } from 'react';

/**
 * What a button or an option shows, read out under a name of its own. The element around it is
 * positioned, so that the name stays in its place.
 */
export function NamedContent({
  name,
  children,
}: {
  readonly name: string;
  readonly children: ReactNode;
}) {
  return (
    <>
      <span className="sr-only">{name}</span>
      <span aria-hidden="true" className="contents">
        {children}
      </span>
    </>
  );
}
