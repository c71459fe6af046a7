import { CircleAlertIcon, ClockIcon, type LucideIcon, TriangleAlertIcon } from 'lucide-react';
import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import { platformMarkLookOf } from '#screens/catalogue/platforms/platformMarkLook.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import { needsSettingMarkOf } from '#screens/catalogue/product/needsSettingLines.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { BADGE_TONE_OF_STATUS_COLOR, StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import {
  PlatformMark,
  PlatformMarkList,
  PlatformMarkSize,
} from '#screens/kit/platforms/PlatformMark.tsx';
import {
  productListTabLabelOf,
  unselectedPlatformListingsHintOf,
} from '../state/productListTexts.ts';
import {
  PRODUCT_MARK_BADGES,
  UNSELECTED_PLATFORM_LISTINGS_HINT_LABEL,
} from '../state/productListWords.ts';
import {
  productMarksInCardOf,
  productOverallStateColorOf,
  productOverallStateOf,
} from '../state/productMarks.ts';
import {
  attentionPlatformCodesOf,
  platformMarkStateTextOf,
  productPlatformMarksOf,
} from './platformMarks.ts';
import {
  type PriceDisplay,
  platformPriceLinesOf,
  separatePlatformPriceTextOf,
} from './productCellTexts.ts';
import {
  ProductNoteKind,
  productNoteColorOf,
  productNoteKindsOf,
  productNoteTextOf,
  reservationLineOf,
  unselectedPlatformListingsOf,
  withOtherNotes,
} from './productNotes.ts';
import {
  PLATFORM_MARK_LIST_LABEL,
  PLATFORM_PRICE_LINES_LABEL,
  PRICE_BY_VARIATION_TEXT,
} from './productTableLabels.ts';

/** What the cells of all products need to know beside their product. */
export type CellSurroundings = {
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly platformsForNaming: readonly NamedPlatform[];
  readonly accountPlatforms: readonly AccountPlatform[];
  readonly loginRequiredPlatformCodes: ReadonlySet<string>;
  readonly priceDisplay: PriceDisplay;
  readonly now: Date;
};

type CellInputs = {
  readonly product: ProductRow;
  readonly surroundings: CellSurroundings;
};

/** What the seller should act on, and what is scheduled. */
export function ProductNotes({ product, surroundings }: CellInputs) {
  const { kinds, hiddenCount } = productNoteKindsOf(product);
  const { platformListingStates } = product;
  const { now, platformsForNaming } = surroundings;
  const reservation = reservationLineOf(platformListingStates, platformsForNaming, now);
  return (
    <>
      {kinds.map((kind, position) => {
        const { className, Icon } = LOOK_OF_NOTE_COLOR[productNoteColorOf(kind)];
        const text = productNoteTextOf(kind, product, surroundings);
        return (
          <p key={kind} data-product-note={kind} className={cn(noteLineClass, className)}>
            <Icon aria-hidden="true" className={noteIconClass} />
            <span className="min-w-0">
              {wholeCounts(withOtherNotes(text, position === kinds.length - 1 ? hiddenCount : 0))}
              {kind === ProductNoteKind.UNSELECTED_PLATFORM_LISTINGS && (
                <InfoHint
                  label={UNSELECTED_PLATFORM_LISTINGS_HINT_LABEL}
                  className="relative z-1 ml-0.5"
                >
                  {unselectedPlatformListingsHintOf(
                    unselectedPlatformListingsOf(platformListingStates),
                    platformsForNaming,
                  )}
                </InfoHint>
              )}
            </span>
          </p>
        );
      })}
      {reservation && (
        <p title={reservation.fullText} className={cn(noteLineClass, 'text-ink-faint')}>
          <ClockIcon aria-hidden="true" className={noteIconClass} />
          <span className="min-w-0">{wholeCounts(reservation.shownText)}</span>
        </p>
      )}
    </>
  );
}

const noteLineClass = 'mt-0.5 flex gap-1 text-xs whitespace-normal wrap-anywhere';
const noteIconClass = 'mt-0.5 size-3.5 shrink-0';

const GRAY_NOTE_LOOK = { Icon: ClockIcon, className: 'text-ink-faint' };

const LOOK_OF_NOTE_COLOR: Readonly<
  Record<StatusColor, { readonly Icon: LucideIcon; readonly className: string }>
> = {
  [StatusColor.RED]: { Icon: CircleAlertIcon, className: 'text-danger' },
  [StatusColor.AMBER]: { Icon: TriangleAlertIcon, className: 'text-warning' },
  [StatusColor.GRAY]: GRAY_NOTE_LOOK,
  [StatusColor.GREEN]: GRAY_NOTE_LOOK,
  [StatusColor.BLUE]: GRAY_NOTE_LOOK,
  [StatusColor.INK]: GRAY_NOTE_LOOK,
};

export function ProductPlatformMarks({ product, surroundings }: CellInputs) {
  const { accountPlatforms, loginRequiredPlatformCodes, now, selectedPlatforms } = surroundings;
  const marks = productPlatformMarksOf(product.platformListingStates, selectedPlatforms, {
    attentionPlatformCodes: attentionPlatformCodesOf(product.attentions, accountPlatforms),
    loginRequiredPlatformCodes,
  });
  return (
    <PlatformMarkList listLabel={PLATFORM_MARK_LIST_LABEL}>
      {marks.map(({ platform, ...mark }) => {
        const look = platformMarkLookOf(mark.facts);
        return (
          <PlatformMark
            key={platform.platformCode}
            platform={platform}
            look={look}
            stateText={platformMarkStateTextOf(mark, look, selectedPlatforms, now)}
            size={PlatformMarkSize.ROW}
          />
        );
      })}
    </PlatformMarkList>
  );
}

export function ProductPriceCell({
  product,
  surroundings: { platformsForNaming, priceDisplay },
  isInCard = false,
}: CellInputs & { readonly isInCard?: boolean }) {
  const lines = platformPriceLinesOf(product, priceDisplay, platformsForNaming);
  if (lines) {
    return (
      <ul
        aria-label={PLATFORM_PRICE_LINES_LABEL}
        className={cn(
          'gap-x-3 gap-y-1',
          isInCard ? 'flex flex-wrap' : 'inline-grid grid-cols-[auto_auto] justify-end',
        )}
      >
        {lines.map((line) => (
          <li key={line.platformCode} className="flex items-center justify-end gap-1">
            <PlatformLogo platform={line} />
            <Price {...line} />
          </li>
        ))}
      </ul>
    );
  }
  const separateText = separatePlatformPriceTextOf(product, priceDisplay.isPlatformPriceEnabled);
  return (
    <>
      <Price {...product.listPrice} />
      {separateText && <span className="block text-xs text-ink-faint">{separateText}</span>}
    </>
  );
}

function Price({ price, isVaryingByVariation }: ProductRow['listPrice']) {
  return (
    <span className="font-semibold">
      {isVaryingByVariation ? PRICE_BY_VARIATION_TEXT : <YenAmount amount={price} />}
    </span>
  );
}

export function OverallStateBadge({ product }: { readonly product: ProductRow }) {
  const overallState = productOverallStateOf(product.tabs);
  return (
    overallState && (
      <StatusBadge
        label={productListTabLabelOf(overallState)}
        tone={BADGE_TONE_OF_STATUS_COLOR[productOverallStateColorOf(overallState)]}
      />
    )
  );
}

export function ProductMarkBadges({ product }: { readonly product: ProductRow }) {
  const needsSettingMark = needsSettingMarkOf(product.needsSettings);
  return (
    <>
      {productMarksInCardOf(product).map((mark) => (
        <StatusBadge key={mark} {...PRODUCT_MARK_BADGES[mark]} />
      ))}
      {needsSettingMark && <StatusBadge label={needsSettingMark.label} tone="warning" />}
    </>
  );
}
