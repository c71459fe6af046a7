import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { platformRefusalNoticesOf } from '../facts/platformRefusals.ts';

/** Why a marketplace still shows what the seller has changed or withdrawn. */
export function PlatformRefusalNotices({
  product,
  listingSetting,
  displayName,
}: {
  readonly product: Pick<ProductDetail, 'attentions'>;
  readonly listingSetting: ListingSetting | null;
  /** The marketplace's name. */
  readonly displayName: string;
}) {
  return platformRefusalNoticesOf(listingSetting, product, displayName).map((notice) => (
    <div key={notice.text} className="rounded-lg border border-danger-line bg-danger-ground p-3">
      <ScreenNoticeLine notice={notice} />
    </div>
  ));
}
