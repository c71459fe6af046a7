import type { ListedPlatformNotice } from '#screens/catalogue/trades/messageLines.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { BackToListButton } from '#screens/kit/layouts/ListWithOpened.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { PlatformPageLink } from '#screens/kit/tradesAndListings/PlatformPageLink.tsx';
import { messageLineClassOf, UnreadDot } from './messageLineLooks.tsx';

export function PlatformNoticeLine({
  notice: { bodyHead, isActionAskedOnPlatform, isUnread, platform, timeText, title },
  isOpened,
  onOpen,
}: {
  readonly notice: ListedPlatformNotice;
  readonly isOpened: boolean;
  readonly onOpen: () => void;
}) {
  return (
    <li>
      <button
        type="button"
        aria-current={isOpened}
        data-unread={isUnread}
        onClick={onOpen}
        className={cn(messageLineClassOf(isOpened), 'flex items-start gap-3')}
      >
        {isUnread && <UnreadDot />}
        <span className="flex h-5 shrink-0 items-center">
          <PlatformLogo platform={platform} />
        </span>
        <span className="flex min-w-0 flex-1 flex-col gap-1">
          <span className="flex items-start justify-between gap-2">
            <span
              className={cn(
                'line-clamp-2 text-sm wrap-anywhere',
                isUnread ? 'font-bold' : 'font-medium',
              )}
            >
              {title}
            </span>
            <span className="shrink-0 text-xs leading-5 text-ink-faint tabular-nums">
              {timeText}
            </span>
          </span>
          {bodyHead !== null && <span className="truncate text-xs text-ink-soft">{bodyHead}</span>}
          {isActionAskedOnPlatform && (
            <span className="flex">
              <StatusBadge label="フリマで対応" tone="warning" />
            </span>
          )}
        </span>
      </button>
    </li>
  );
}

export function OpenedPlatformNotice({
  notice: { bodyText, pageUrl, platform, timeText, title },
  onBack,
}: {
  readonly notice: ListedPlatformNotice;
  readonly onBack: () => void;
}) {
  return (
    <section aria-label={title} className="flex min-h-full flex-col gap-3 bg-white px-4 py-3">
      <div className="flex items-start gap-1">
        <BackToListButton onBack={onBack} className="-ml-2" />
        <h2 className="min-w-0 py-1 text-lg font-semibold wrap-anywhere">{title}</h2>
      </div>
      {bodyText !== null && (
        <p className="text-sm leading-6 wrap-anywhere whitespace-pre-line">{bodyText}</p>
      )}
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 text-xs text-ink-faint">
        <span className="flex items-center gap-1">
          <PlatformLogo platform={platform} isDecorative />
          {platform.platformName}・{timeText}
        </span>
        {pageUrl !== null && <PlatformPageLink key={pageUrl} url={pageUrl} />}
      </div>
    </section>
  );
}
