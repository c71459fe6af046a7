import { ArrowLeftIcon } from 'lucide-react';
import { useInRouterContext } from 'react-router';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { StatusBadge, StatusBadgeIcon } from '#screens/kit/conditions/StatusBadge.tsx';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenBackButton } from '#screens/kit/layouts/ScreenBackButton.tsx';
import { useConfirmedLeaving } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { ScreenBackButtonLook } from '#screens/navigation/screenBackPolicy.ts';
import { FIRST_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { isDraftProduct } from '../facts/draftProduct.ts';
import { productStandingBadgeOf } from '../facts/productStanding.ts';
import { nowOf } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { DraftProductBadge } from './DraftProductBand.tsx';
import { type HeadingBandOperation, ProductMoreOperations } from './ProductMoreOperations.tsx';
import { TopBandForm, useTopBandForm } from './topBandForm.tsx';

export type { HeadingBandOperation };

export type ProductHeadingBandInputs = Pick<
  ProductSectionProps<'clock'>,
  'ports' | 'product' | 'onProductReread'
> & {
  /** For a place from which no screen can be opened. */
  readonly onBackToList?: () => void;
  /** They stand after the reread, in this order. */
  readonly additionalOperations?: readonly HeadingBandOperation[];
};

/** Names the product and its state, and offers what can be done with it as a whole. */
export function ProductHeadingBand({
  ports,
  product,
  onProductReread,
  onBackToList,
  additionalOperations = [],
}: ProductHeadingBandInputs) {
  const form = useTopBandForm();
  const name = product.name || '（商品名なし）';
  const moreOperations = (
    <ProductMoreOperations
      operations={[
        { label: '再読み込み', onSelect: () => void onProductReread() },
        ...additionalOperations,
      ]}
    />
  );
  switch (form) {
    case TopBandForm.STATUS_BESIDE_FRAME_TITLE:
      return <ProductStatus ports={ports} product={product} isInFrame />;
    case TopBandForm.MORE_OPERATIONS:
      return moreOperations;
    case TopBandForm.HEADING_READ_ALOUD:
      return <h1 className="sr-only">{name}</h1>;
    case TopBandForm.WHOLE_BAND:
    case TopBandForm.HEADING_WITH_STATUS:
      return (
        <section
          aria-label="商品の見出し"
          className="flex min-w-0 flex-1 basis-56 items-center gap-2"
        >
          <BackToList onBackToList={onBackToList} />
          <h1 className="min-w-0 truncate text-lg font-semibold" title={name}>
            {name}
          </h1>
          <span className="shrink-0">
            <ProductStatus ports={ports} product={product} />
          </span>
          {form === TopBandForm.WHOLE_BAND && (
            <span className="ml-auto shrink-0">{moreOperations}</span>
          )}
        </section>
      );
  }
}

function ProductStatus({
  ports,
  product,
  isInFrame = false,
}: Pick<ProductHeadingBandInputs, 'ports' | 'product'> & {
  /** The frame's narrow bar has little room. */
  readonly isInFrame?: boolean;
}) {
  if (isDraftProduct(product)) return <DraftProductBadge />;
  const badge = productStandingBadgeOf(product, nowOf(ports));
  if (!badge) return null;
  const { label, shortLabel = label, timeText, tone } = badge;
  if (!isInFrame) return <StatusBadge label={label} tone={tone} />;
  return timeText === undefined ? (
    <StatusBadge label={shortLabel} tone={tone} title={label} />
  ) : (
    <StatusBadge label={timeText} tone={tone} title={label} icon={StatusBadgeIcon.CLOCK} />
  );
}

/** A narrow frame has a way back of its own. */
export function BackToList({ onBackToList }: Pick<ProductHeadingBandInputs, 'onBackToList'>) {
  const isInRouter = useInRouterContext();
  const leave = useConfirmedLeaving();
  if (useIsNarrowFrameWidth()) return null;
  if (isInRouter) {
    return (
      <ScreenBackButton
        parentScreenPath={FIRST_SCREEN_PATH_IN_FRAME}
        look={ScreenBackButtonLook.HEADING_BAND}
      />
    );
  }
  return (
    onBackToList && (
      <button type="button" onClick={() => leave(onBackToList)} className={buttonQuietClass}>
        <ArrowLeftIcon aria-hidden="true" />
        戻る
      </button>
    )
  );
}
