import { ExternalLinkIcon } from 'lucide-react';
import type { unregisteredAccountPagesOf } from '#screens/catalogue/product/listingQueries.ts';
import { RELEASE_CAUSE_TEXTS } from '#screens/catalogue/product/productScreenWords.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { PublicPageOpener } from '#screens/navigation/publicPageOpening.ts';
import { useNotOpenedNotice } from '#screens/navigation/useNotOpenedNotice.ts';

/** Items under accounts that are no longer the seller's. Selvio only shows them. */
export function UnregisteredAccountPagesBlock({
  unregisteredAccountPages,
  publicPageOpener,
}: {
  readonly unregisteredAccountPages: ReturnType<typeof unregisteredAccountPagesOf>;
  readonly publicPageOpener: PublicPageOpener | undefined;
}) {
  if (unregisteredAccountPages.length === 0) return null;
  return (
    <ul className="flex flex-col gap-2">
      {unregisteredAccountPages.map(({ listingPage, releaseCause }) => (
        <li
          key={listingPage.listingPageId}
          className="flex flex-wrap items-center gap-x-2 gap-y-1 text-xs text-ink-soft"
        >
          <StatusBadge label="未登録アカウント" tone="warning" />
          {RELEASE_CAUSE_TEXTS[releaseCause]}
          <PublicPageButton publicUrl={listingPage.publicUrl} publicPageOpener={publicPageOpener} />
        </li>
      ))}
    </ul>
  );
}

export function PublicPageButton({
  publicUrl,
  publicPageOpener,
  label = '商品ページを開く',
}: {
  readonly publicUrl: string | null;
  readonly publicPageOpener: PublicPageOpener | undefined;
  readonly label?: string;
}) {
  return (
    publicUrl &&
    publicPageOpener && (
      <OpeningButton address={publicUrl} publicPageOpener={publicPageOpener} label={label} />
    )
  );
}

function OpeningButton({
  address,
  publicPageOpener,
  label,
}: {
  readonly address: string;
  readonly publicPageOpener: PublicPageOpener;
  readonly label: string;
}) {
  const { openPage, notOpenedNotice } = useNotOpenedNotice(publicPageOpener);
  return (
    <>
      <button type="button" onClick={() => openPage(address)} className={buttonLinkClass}>
        {label}
        <ExternalLinkIcon aria-hidden="true" />
      </button>
      {notOpenedNotice && (
        <div className="basis-full">
          <ScreenNoticeLine notice={notOpenedNotice} />
        </div>
      )}
    </>
  );
}
