import type { ReactNode } from 'react';
import { PageHead } from '#screens/kit/layouts/PageHead.tsx';

export function AccountingDashboardBand({
  periodChoice,
  children,
}: {
  readonly periodChoice: ReactNode;
  /** Stand at the far end of the band. */
  readonly children?: ReactNode;
}) {
  return (
    <PageHead title="会計">
      <div className="grow">{periodChoice}</div>
      <div className="-mx-2 empty:hidden">{children}</div>
    </PageHead>
  );
}
