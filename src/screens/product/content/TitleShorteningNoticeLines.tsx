import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { titleShorteningNoticesOf } from './titleShorteningNotices.ts';

export function TitleShorteningNoticeLines({
  product,
}: {
  readonly product: Pick<ProductDetail, 'listingSettings' | 'detailPlatforms'>;
}) {
  const notices = titleShorteningNoticesOf(product);
  if (notices.length === 0) return null;
  return (
    <ul
      aria-label="フリマの上限で切るタイトル"
      className="flex flex-col gap-0.5 text-xs text-warning"
    >
      {notices.map(({ platformCode, text }) => (
        <li key={platformCode} className="wrap-anywhere">
          {text}
        </li>
      ))}
    </ul>
  );
}
