import { TRADE_NAME_TAG_WORDS, type TradeNameTag } from '#screens/catalogue/trades/tradeNameTag.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { BADGE_TONE_OF_STATUS_COLOR, StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';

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
  const priceText = soldPrice && (soldPrice.amountText ?? PENDING_PRICE_TEXT_OF_SIZE[size]);
  return (
    <span
      data-trade-platform-and-price=""
      className={cn(
        'flex min-w-0 items-center text-xs text-ink-soft',
        size === TradeNameTagSize.HEAD && 'flex-wrap',
      )}
    >
      {/* A separator ends its line; none begins one. */}
      <span className="flex min-w-0 items-center">
        <PlatformLogo platform={platform} isDecorative />
        <span data-trade-platform-name="" className="ml-1 truncate">
          {platform.platformName}
        </span>
        {(kindText !== null || priceText) && <Separator />}
      </span>
      {kindText !== null && (
        <span className="flex shrink-0 items-center">
          <span data-trade-kind="">{kindText}</span>
          {priceText && <Separator />}
        </span>
      )}
      {soldPrice && priceText && (
        <span
          data-trade-sold-price=""
          className={cn('shrink-0 tabular-nums', soldPriceClassOf(soldPrice, size))}
        >
          {priceText}
        </span>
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
    'font-semibold',
    size === TradeNameTagSize.HEAD ? 'text-base' : 'text-sm',
    isVoided ? 'text-ink-faint' : 'text-ink',
  );
}

function Separator() {
  return <span aria-hidden="true">・</span>;
}
