import { useMemo, useState } from 'react';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import {
  type BundleListing,
  bundleListingSummaryOf,
} from '#screens/session/executorRequests/bundleListingReading.ts';
import { type BundleComponent, withBundleComponent } from '../bundleComponents.ts';
import type { SalesScreenPorts, SalesServerPort } from '../salesScreenPorts.ts';
import { LinkingForm, type LinkingInputs } from './LinkingForm.tsx';
import { LinkTargetPicker } from './LinkTargetPicker.tsx';
import { useLinkTarget } from './useLinkTarget.ts';

type BundleListingReadingPort = Required<SalesScreenPorts>['bundleListingReadingPort'];

/** Records a sold listing as a bundle of the seller's products. */
export function LinkAsBundleWindow({
  headline,
  serverPort,
  bundleListingReadingPort,
  saleIntake,
  ...linking
}: LinkingInputs & {
  readonly serverPort: SalesServerPort;
  readonly bundleListingReadingPort: BundleListingReadingPort;
  readonly saleIntake: SaleIntakeAwaitingAnswer;
}) {
  const target = useLinkTarget();
  const [components, setComponents] = useState<readonly BundleComponent[]>([]);
  const listingReading = useBundleListingReading(bundleListingReadingPort, saleIntake);
  const { record: bundleListing } = useRecordReading(listingReading);
  const { product, variationChoice } = target;
  const variationId = variationChoice?.variationId;
  return (
    <LinkingForm
      {...linking}
      title="まとめ商品として紐付ける"
      description={`「${headline}」の売却を、Selvio の商品を中身にしたまとめ商品として記録します。紐付けると、この売却を確かめてから記録し、中身の商品の在庫を減らします。`}
      confirmLabel="紐付ける"
      onConfirm={
        bundleListing && components.length > 0
          ? () =>
              linking.answering.linkAsBundle({
                bundleListing,
                componentVariationIds: components.map((component) => component.variationId),
              })
          : null
      }
    >
      <SoldListing reading={listingReading} />
      <Components components={components} onChange={setComponents} />
      <LinkTargetPicker serverPort={serverPort} target={target} />
      <button
        type="button"
        disabled={!variationId}
        onClick={() => {
          if (product && variationId) {
            setComponents(withBundleComponent(components, product, variationId));
          }
        }}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium, 'self-start')}
      >
        中身に加える
      </button>
    </LinkingForm>
  );
}

function useBundleListingReading(
  port: BundleListingReadingPort,
  { externalItemId, platformAccountId }: SaleIntakeAwaitingAnswer,
): RecordReading<BundleListing> {
  return useMemo(
    () =>
      new RecordReading(async () => {
        const reading = await port.readBundleListing(platformAccountId, externalItemId);
        return reading.isRead
          ? { isRead: true, record: reading.bundleListing }
          : { isRead: false, notice: reading.failureNotice };
      }),
    [port, platformAccountId, externalItemId],
  );
}

function SoldListing({ reading }: { readonly reading: RecordReading<BundleListing> }) {
  const { record, notice } = reading.latest();
  if (!record && notice) {
    return (
      <div className="flex flex-col items-start gap-2">
        <ScreenNoticeLine notice={notice} />
        <RereadButton form={RereadButtonForm.WORD_AND_MARK} onReread={reading.reread} />
      </div>
    );
  }
  return (
    <p role="status" className="text-sm leading-6 wrap-anywhere">
      {record ? bundleListingSummaryOf(record) : '売れた出品を読んでいます…'}
    </p>
  );
}

function Components({
  components,
  onChange,
}: {
  readonly components: readonly BundleComponent[];
  readonly onChange: (components: readonly BundleComponent[]) => void;
}) {
  return (
    <fieldset className="flex min-w-0 flex-col gap-1">
      <legend className="mb-1 text-sm font-medium">まとめの中身の商品</legend>
      {components.length === 0 && (
        <p className="text-xs text-ink-faint">商品を探して、中身に加えてください。</p>
      )}
      {components.map((component) => {
        const { productName, variationId, variationName } = component;
        const name = variationName ? `${productName}（${variationName}）` : productName;
        return (
          <div key={variationId} className="flex items-center justify-between gap-2 text-sm">
            <span className="min-w-0 wrap-anywhere">{name}</span>
            <button
              type="button"
              aria-label={`${name}を中身から外す`}
              onClick={() => onChange(components.filter((one) => one !== component))}
              className={buttonQuietClass}
            >
              外す
            </button>
          </div>
        );
      })}
    </fieldset>
  );
}
