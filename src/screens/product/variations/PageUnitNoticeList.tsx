import { InfoIcon } from 'lucide-react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import type { PageUnitNotice } from './pageUnits.ts';
import { type ProductPageImageNotice, productPageVariationsNoticeOf } from './variationPhotos.ts';

const listClass = 'flex flex-col gap-2 text-xs leading-5 text-ink-soft';
const lineClass = 'flex items-start gap-2';

/** How the variations become pages, with the marketplaces that do it so. */
export function PageUnitNoticeList({ notices }: { readonly notices: readonly PageUnitNotice[] }) {
  if (notices.length === 0) return null;
  return (
    <ul className={listClass}>
      {notices.map(({ pageUnit, platforms, text }) => (
        <li key={pageUnit} className={lineClass}>
          <span className="flex shrink-0 gap-1">
            {platforms.map((platform) => (
              <PlatformLogo key={platform.platformCode} platform={platform} isDecorative />
            ))}
          </span>
          <span className={phraseWrappingTextClass}>
            <span className="sr-only">
              {platforms.map(({ platformName }) => platformName).join('・')}：
            </span>
            {text}
          </span>
        </li>
      ))}
    </ul>
  );
}

export function ProductPageImageNoticeList({
  notices,
}: {
  readonly notices: readonly ProductPageImageNotice[];
}) {
  if (notices.length === 0) return null;
  return (
    <ul className={listClass}>
      {notices.map(({ text, ...platform }) => (
        <li key={platform.platformCode} className={lineClass}>
          <PlatformLogo platform={platform} isDecorative />
          <span className={phraseWrappingTextClass}>{text}</span>
        </li>
      ))}
    </ul>
  );
}

/** For a marketplace that shows all variations on one page. */
export function ProductPageVariationsNotice({
  platformCode,
  product,
}: {
  readonly platformCode: string;
  readonly product: ProductDetail;
}) {
  const text = productPageVariationsNoticeOf(platformCode, product);
  if (text === null) return null;
  return (
    <p
      data-product-page-variations-notice=""
      className={cn(lineClass, 'rounded-lg bg-fill px-3 py-2.5 text-xs leading-5 text-ink-soft')}
    >
      <InfoIcon aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-mark" />
      <span className={phraseWrappingTextClass}>{text}</span>
    </p>
  );
}
