import { ATTENTION_ACTION_CLASS } from '#screens/attentions/AttentionLineAction.tsx';
import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  type NeedsSettingLine,
  needsSettingLinesOf,
} from '#screens/catalogue/product/needsSettingLines.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { NoticeLinesBand } from '#screens/kit/bands/NoticeLinesBand.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
  productScreenFocusOfNeedsSetting,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { isDraftProduct } from '../facts/draftProduct.ts';
import { NEEDS_SETTING_JUMP_LABELS, noticeLinesDetailLabelOf } from './needsSettingBand.ts';

type ScrollToFocus = (focus: ProductScreenFocus) => void;

/** What has to be set before the product can be listed or its content sent. */
export function ProductNeedsSettingSection({
  product,
  onScrollToFocus,
}: {
  readonly product: Pick<
    ProductDetail,
    'needsSettings' | 'listingSettings' | 'state' | 'variations'
  >;
  readonly onScrollToFocus: ScrollToFocus;
}) {
  const { listingSettings, needsSettings, variations } = product;
  const platforms = useScreenDeclaredPlatforms();
  const lines = needsSettingLinesOf(needsSettings, listingSettings, platforms, variations);
  const [firstLine] = lines;
  if (!firstLine || isDraftProduct(product)) return null;
  return (
    <div
      id={productScreenAnchorIdOf({ kind: ProductScreenFocusKind.NEEDS_SETTINGS })}
      className="scroll-mt-4"
    >
      <NoticeLinesBand
        bandLabel="要設定"
        tone={NoticeBandTone.ATTENTION}
        lines={lines.map((line) => ({
          lineIdentity: line.lineIdentity,
          content: <LineContent line={line} onScrollToFocus={onScrollToFocus} />,
        }))}
        isOneLineOnWideWindow={lines.length > 1}
        summaryText={textOf(firstLine)}
        detailLabel={noticeLinesDetailLabelOf(lines.length)}
      />
    </div>
  );
}

function LineContent({
  line,
  onScrollToFocus,
}: {
  readonly line: NeedsSettingLine;
  readonly onScrollToFocus: ScrollToFocus;
}) {
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 text-sm">
      <p className="flex min-w-0 items-baseline gap-2">
        <span
          aria-hidden="true"
          className="size-1.5 shrink-0 -translate-y-0.5 rounded-full bg-warning"
        />
        <span className="min-w-0">
          {textOf(line)}
          {line.needsSettingCount > 1 && (
            <span className="ml-2 text-xs whitespace-nowrap text-ink-soft">
              {line.needsSettingCount} 件
            </span>
          )}
        </span>
      </p>
      <div className="flex flex-wrap gap-2 empty:hidden">
        {line.destinations.map((destination) => (
          <button
            key={destination.kind}
            type="button"
            onClick={() => onScrollToFocus(productScreenFocusOfNeedsSetting(destination))}
            className={ATTENTION_ACTION_CLASS}
          >
            {NEEDS_SETTING_JUMP_LABELS[destination.kind]}
          </button>
        ))}
      </div>
    </div>
  );
}

function textOf({ platformName, text, errorNumber }: NeedsSettingLine): string {
  return `${platformName}: ${text}${errorNumber === null ? '' : `（${errorNumber}）`}`;
}
