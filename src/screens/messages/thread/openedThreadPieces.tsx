import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import type { TradeNameTagSource } from '#screens/catalogue/trades/tradeNameTag.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { PlatformPageLink } from '#screens/kit/tradesAndListings/PlatformPageLink.tsx';
import { TradeNameTagHead } from '#screens/kit/tradesAndListings/TradeNameTagHead.tsx';
import { useNameTagOf } from '../nameTags/useNameTagOf.ts';
import { replyOnPlatformTextOf } from '../reply/replyAfterSending.ts';

export function OpenedTradeHead({
  source,
  platformPageUrl,
  now,
  onBack,
}: {
  readonly source: TradeNameTagSource;
  readonly platformPageUrl: string | null;
  readonly now: Date;
  readonly onBack: () => void;
}) {
  const [nameTag, markPhotoUnreadable] = useNameTagOf(source, now);
  return (
    <TradeNameTagHead
      nameTag={nameTag}
      platformPageUrl={platformPageUrl}
      onBack={onBack}
      onPhotoUnreadable={markPhotoUnreadable}
    />
  );
}

/** Stands in place of the reply box. */
export function ReplyOnPlatformLine({
  thread: { platform, pageUrl },
}: {
  readonly thread: Pick<OpenedThread, 'platform' | 'pageUrl'>;
}) {
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 border-t border-line py-3 text-sm text-ink-soft">
      {replyOnPlatformTextOf(platform.platformName)}
      {pageUrl !== null && <PlatformPageLink url={pageUrl} />}
    </div>
  );
}

export function QuietLine({ children }: { readonly children: string }) {
  return <p className="px-4 py-10 text-center text-sm leading-6 text-ink-faint">{children}</p>;
}

export function OpenedThreadLoading() {
  return (
    <div aria-hidden="true" className="flex flex-col gap-5 py-4">
      {BAR_WIDTHS_OF_ROWS.map(([first, second]) => (
        <div key={first} className="flex gap-3">
          <Skeleton className="size-10 shrink-0" />
          <div className="flex flex-1 flex-col gap-2 pt-1">
            <Skeleton className={`h-3 ${first}`} />
            <Skeleton className={`h-3 ${second}`} />
          </div>
        </div>
      ))}
    </div>
  );
}

const BAR_WIDTHS_OF_ROWS = [
  ['w-[62%]', 'w-[34%]'],
  ['w-[48%]', 'w-[28%]'],
  ['w-[70%]', 'w-[40%]'],
  ['w-[54%]', 'w-[32%]'],
  ['w-[66%]', 'w-[36%]'],
] as const;
