import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { withdrawalFailureNoticeOf } from '../facts/withdrawalFailure.ts';

/** Why the product is still on a marketplace from which it was withdrawn. */
export function WithdrawalFailureNotice({
  product,
  listingSetting,
  displayName,
}: {
  readonly product: Pick<ProductDetail, 'attentions'>;
  readonly listingSetting: ListingSetting | null;
  /** Of the marketplace. */
  readonly displayName: string;
}) {
  const notice = withdrawalFailureNoticeOf(listingSetting, product, displayName);
  return (
    notice && (
      <div className="rounded-lg border border-danger-line bg-danger-ground p-3">
        <ScreenNoticeLine notice={notice} />
      </div>
    )
  );
}
