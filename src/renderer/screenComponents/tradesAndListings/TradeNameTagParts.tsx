import type { ReactNode } from 'react';
import {
  TRADE_NAME_TAG_WORDS,
  type TradeNameTag,
} from '#platformMessageScreen/nameTags/tradeNameTag.ts';
import { cn } from '#renderer/screenComponents/basics/cn.ts';
import {
  BADGE_TONE_OF_STATUS_COLOR,
  StatusBadge,
} from '#renderer/screenComponents/conditions/StatusBadge.tsx';
import { PlatformLogo } from '#renderer/screenComponents/platforms/PlatformLogo.tsx';

export enum TradeNameTagSize {
  /** A line of the list of trades. */
  LINE = 'LINE',
  /** The head of an opened trade. */
  HEAD = 'HEAD',
}

/** Where the trade takes place, and what for. */
export function TradePlatformAndPrice({
  nameTag: { platform, kindText, soldPrice },
  size,
}: {
  readonly nameTag: TradeNameTag;
  readonly size: TradeNameTagSize;
}) {
  const amountText = soldPrice && (soldPrice.amountText ?? PENDING_PRICE_TEXT_OF_SIZE[size]);
  return (
    <span
      data-trade-platform-and-price=""
      className={cn(
        'flex min-w-0 items-center text-xs text-ink-soft',
        size === TradeNameTagSize.HEAD && 'flex-wrap',
      )}
    >
      <span className="flex min-w-0 items-center gap-1">
        <PlatformLogo platform={platform} isDecorative />
        <span data-trade-platform-name="" className="truncate">
          {platform.platformName}
        </span>
      </span>
      {kindText !== null && (
        <Fact>
          <span data-trade-kind="">{kindText}</span>
        </Fact>
      )}
      {soldPrice && amountText && (
        <Fact>
          <span
            data-trade-sold-price=""
            className={cn('tabular-nums', soldPriceClassOf(soldPrice, size))}
          >
            {amountText}
          </span>
        </Fact>
      )}
    </span>
  );
}

export function TradeBadge({ badge }: { readonly badge: TradeNameTag['tradeBadge'] }) {
  return (
    badge && (
      <span data-trade-badge="" className="flex shrink-0">
        <StatusBadge label={badge.label} tone={BADGE_TONE_OF_STATUS_COLOR[badge.color]} />
      </span>
    )
  );
}

const PENDING_PRICE_TEXT_OF_SIZE: Readonly<Record<TradeNameTagSize, string | null>> = {
  [TradeNameTagSize.LINE]: null,
  [TradeNameTagSize.HEAD]: TRADE_NAME_TAG_WORDS.soldPricePending,
};

function soldPriceClassOf(
  { amountText, isVoided }: NonNullable<TradeNameTag['soldPrice']>,
  size: TradeNameTagSize,
): string {
  if (amountText === null) return 'text-ink-faint';
  return cn(
    'font-bold',
    size === TradeNameTagSize.HEAD ? 'text-base' : 'text-sm',
    isVoided ? 'text-ink-faint' : 'text-ink',
  );
}

function Fact({ children }: { readonly children: ReactNode }) {
  return (
    <span className="flex shrink-0 items-center">
      <span aria-hidden="true">・</span>
      {children}
    </span>
  );
}
