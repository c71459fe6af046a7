import { useState } from 'react';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { type BundleComponent, withBundleComponent } from '../bundleComponents.ts';
import type { SalesServerPort } from '../salesScreenPorts.ts';
import { LinkingForm, type LinkingInputs } from './LinkingForm.tsx';
import { LinkTargetPicker } from './LinkTargetPicker.tsx';
import { SoldListing, type SoldListingReading } from './SoldListing.tsx';
import { useLinkTarget } from './useLinkTarget.ts';

/** Records a sold listing as a bundle of the seller's products. */
export function LinkAsBundleWindow({
  headline,
  serverPort,
  listingReading,
  saleIntake,
  ...linking
}: LinkingInputs & {
  readonly serverPort: SalesServerPort;
  readonly listingReading: SoldListingReading;
  readonly saleIntake: SaleIntakeAwaitingAnswer;
}) {
  const target = useLinkTarget();
  const [components, setComponents] = useState<readonly BundleComponent[]>([]);
  const { record: bundleListing } = listingReading;
  const { product, variationChoice } = target;
  const variationId = variationChoice?.variationId;
  const stock = product?.variations.find((one) => one.variationId === variationId)?.stock ?? 0;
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
      <SoldListing saleIntake={saleIntake} reading={listingReading} />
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
      {stock > 1 && components.some((component) => component.variationId === variationId) && (
        <p className="text-xs leading-5 text-ink-soft">{COUNTED_ONCE_TEXT}</p>
      )}
    </LinkingForm>
  );
}

const COUNTED_ONCE_TEXT =
  '中身に 1 個加えました。同じものが 2 個以上入っていたときは、紐付けた後に、残りの個数を商品の画面で在庫から減らしてください。減らすまで、売れた分も出品されたままです。';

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
