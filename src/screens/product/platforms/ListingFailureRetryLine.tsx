import { OutcomeLine } from '#screens/attentions/OutcomeLine.tsx';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { FAILURE_RETRY_ACTION_LABEL } from '../attentions/failureRetries.ts';
import { useAttentionFailureRetry } from '../attentions/SendingFailureRetriesProvider.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  sheetFailureRetryTargetsOf,
  sheetRetryBlockedReasonOf,
} from './platformSettingSheetContents.ts';

/** Lists again what failed on one marketplace, once nothing is missing. */
export function ListingFailureRetryLine({
  ports: { failureRetryServerPort },
  product,
  account,
  onChanged,
  displayName,
  listingSetting,
  place,
}: Pick<
  ProductSectionProps<'failureRetryServerPort'>,
  'ports' | 'product' | 'account' | 'onChanged'
> & {
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSetting: ListingSetting;
  /** Where the line stands, such as "opened-line". */
  readonly place: string;
}) {
  const { retryLine, isSendingAny, outcome } = useAttentionFailureRetry(
    failureRetryServerPort,
    account,
    onChanged,
  );
  const { platformCode } = listingSetting;
  const targets = sheetFailureRetryTargetsOf(product.attentions, listingSetting);
  if (!failureRetryServerPort || targets.length === 0) return null;
  const isSending = isSendingAny(targets);
  const blockedReason = sheetRetryBlockedReasonOf(platformCode, listingSetting);

  const line = {
    lineIdentity: `${place}-retry:${platformCode}`,
    text: `${displayName}に出品できませんでした`,
  };
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <button
          type="button"
          disabled={isSending || blockedReason !== null}
          onClick={() => void retryLine(line, targets)}
          className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
        >
          {isSending ? '送っています…' : FAILURE_RETRY_ACTION_LABEL}
        </button>
        {blockedReason !== null && <p className="text-xs text-ink-soft">{blockedReason}</p>}
      </div>
      {outcome && <OutcomeLine outcome={outcome} />}
    </div>
  );
}
