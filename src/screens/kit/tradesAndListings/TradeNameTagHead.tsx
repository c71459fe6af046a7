import { ChevronRightIcon, UserIcon } from 'lucide-react';
import { TRADE_NAME_TAG_WORDS, type TradeNameTag } from '#screens/catalogue/trades/tradeNameTag.ts';
import { BackToListButton } from '#screens/kit/layouts/ListWithOpened.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { ProductPhotoBox } from '#screens/kit/photos/ProductPhotoBox.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { SALES_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { auxiliaryLinkClass, PlatformPageLink } from './PlatformPageLink.tsx';
import { TradeBadge, TradeNameTagSize, TradePlatformAndPrice } from './TradeNameTagParts.tsx';

export type TradeNameTagHeadInputs = {
  readonly nameTag: TradeNameTag;
  /** The trade's page, as the marketplace gave it. */
  readonly platformPageUrl: string | null;
  readonly onBack: () => void;
  readonly onPhotoUnreadable: (photoUrl: string) => void;
};

/** Heads the messages of an opened trade. */
export function TradeNameTagHead({
  nameTag,
  platformPageUrl,
  onBack,
  onPhotoUnreadable,
}: TradeNameTagHeadInputs) {
  return (
    <header className="@container/trade-head border-b border-line bg-white">
      <div className="grid grid-cols-[auto_auto_minmax(0,1fr)] items-start px-4 py-3">
        <BackToListButton
          onBack={onBack}
          className="mr-1 -ml-2 h-12 @min-[35rem]/trade-head:h-14"
        />
        <ProductPhotoBox
          photo={nameTag.photo}
          sizeClass="col-start-2 mr-3 size-12 @min-[35rem]/trade-head:size-14"
          onPhotoUnreadable={onPhotoUnreadable}
        />
        <div className="col-start-3 flex min-w-0 flex-col gap-1">
          <h2
            data-trade-item-name=""
            className="line-clamp-2 text-sm font-semibold wrap-anywhere @min-[35rem]/trade-head:text-lg"
          >
            {nameTag.itemName}
          </h2>
          <Facts nameTag={nameTag} />
        </div>
        <AuxiliaryRow
          nameTag={nameTag}
          platformPageUrl={
            platformPageUrl !== null && URL.parse(platformPageUrl)?.protocol === 'https:'
              ? platformPageUrl
              : null
          }
        />
      </div>
    </header>
  );
}

function Facts({ nameTag }: { readonly nameTag: TradeNameTag }) {
  const { tradeBadge, soldDateText, partnerName } = nameTag;
  return (
    <div
      data-trade-facts=""
      className="flex min-w-0 flex-wrap items-center gap-x-3 gap-y-1 text-xs text-ink-soft"
    >
      <TradePlatformAndPrice nameTag={nameTag} size={TradeNameTagSize.HEAD} />
      <TradeBadge badge={tradeBadge} />
      {soldDateText !== null && <span data-trade-sold-date="">{soldDateText}</span>}
      {partnerName !== null && (
        <span
          data-trade-partner-name=""
          title={partnerName}
          className="flex min-w-0 items-center gap-1"
        >
          <UserIcon aria-hidden="true" className="size-3.5 shrink-0 text-mark" />
          <span className="sr-only">相手 </span>
          <span className="truncate">{partnerName}</span>
        </span>
      )}
    </div>
  );
}

function AuxiliaryRow({
  nameTag: { outsideNote, productId, isSaleLinkShown },
  platformPageUrl,
}: Pick<TradeNameTagHeadInputs, 'nameTag' | 'platformPageUrl'>) {
  if (!outsideNote && productId === null && !isSaleLinkShown && platformPageUrl === null) {
    return null;
  }
  return (
    <div
      data-trade-head-aux=""
      className="col-span-full mt-2 flex flex-wrap items-center gap-x-4 gap-y-1.5 text-xs text-ink-faint @min-[35rem]/trade-head:col-span-1 @min-[35rem]/trade-head:col-start-3 pointer-coarse:gap-y-5"
    >
      {outsideNote && (
        <span data-trade-outside-note="" className="flex items-center gap-0.5">
          {outsideNote.shownText}
          <InfoHint label={TRADE_NAME_TAG_WORDS.outsideNoteHintLabel}>
            {outsideNote.hintText}
          </InfoHint>
        </span>
      )}
      {productId !== null && (
        <ScreenLink to={productScreenPathOf(productId)} label={TRADE_NAME_TAG_WORDS.openProduct} />
      )}
      {isSaleLinkShown && (
        <ScreenLink to={SALES_SCREEN_PATH_IN_FRAME} label={TRADE_NAME_TAG_WORDS.openSale} />
      )}
      {/* A notice about one trade's page does not stay for the next trade. */}
      {platformPageUrl !== null && <PlatformPageLink key={platformPageUrl} url={platformPageUrl} />}
    </div>
  );
}

function ScreenLink({ to, label }: { readonly to: string; readonly label: string }) {
  return (
    <LinkConfirmingLeaving to={to} data-touch-hit-area="" className={auxiliaryLinkClass}>
      {label}
      <ChevronRightIcon aria-hidden="true" className="size-3.5" />
    </LinkConfirmingLeaving>
  );
}
