import { ChevronRightIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  focusRingInsideClass,
  linedSurfaceClass,
  photoEdgeClass,
} from '#screens/kit/basics/controlClasses.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  type CreatedProductSummary,
  createdProductsHeadingOf,
  createdProductsSupplementOf,
} from './createdProductReadings.ts';
import { PhotoUploadNoticeBox } from './PhotoUploadNoticeBox.tsx';
import type { PhotoUploadActions } from './photoUploadFacts.ts';

export type CreatedProductsSceneInputs = {
  readonly isTouchScreen: boolean;
  readonly createdProducts: readonly CreatedProductSummary[];
  readonly notices: readonly CustomerNotice[];
  readonly readingNotices: readonly CustomerNotice[];
  readonly creationStatus: ReactNode;
  readonly actions: Pick<PhotoUploadActions, 'openCreatedProduct' | 'openProductList'>;
};

export function CreatedProductsScene({
  isTouchScreen,
  createdProducts,
  notices,
  readingNotices,
  creationStatus,
  actions,
}: CreatedProductsSceneInputs) {
  const headingId = useId();
  const supplement = createdProductsSupplementOf(createdProducts);
  return (
    <section aria-label="作った商品" className="flex flex-col gap-4">
      <div>
        <h2 id={headingId} className="text-lg font-semibold tracking-tight">
          {createdProductsHeadingOf(createdProducts)}
        </h2>
        {supplement && <p className="text-sm leading-6 text-ink-soft">{supplement}</p>}
      </div>
      <PhotoUploadNoticeBox notices={notices} isTouchScreen={isTouchScreen} />
      {creationStatus}
      <ul aria-labelledby={headingId} className={linedSurfaceClass}>
        {createdProducts.map((product) => (
          <li key={product.productId}>
            <CreatedProductRow
              product={product}
              onOpen={() => actions.openCreatedProduct(product.productId)}
            />
          </li>
        ))}
      </ul>
      {readingNotices.map((notice) => (
        <ScreenNoticeLine key={notice.errorNumber} notice={notice} />
      ))}
      <button
        type="button"
        onClick={actions.openProductList}
        className={cn(buttonLinkClass, 'self-start')}
      >
        商品一覧でまとめて設定する
        <ChevronRightIcon aria-hidden="true" />
      </button>
    </section>
  );
}

function CreatedProductRow({
  product: { productNameText, detailText, coverPhotoUrl },
  onOpen,
}: {
  readonly product: CreatedProductSummary;
  readonly onOpen: () => void;
}) {
  return (
    <button
      type="button"
      aria-label={productNameText === null ? detailText : `${productNameText}（${detailText}）`}
      onClick={onOpen}
      className={cn(
        'flex min-h-14 w-full items-center gap-3 px-4 py-2 text-left hover:bg-hover active:bg-fill',
        focusRingInsideClass,
      )}
    >
      <span className={cn('size-10 shrink-0 overflow-clip rounded-lg bg-fill', photoEdgeClass)}>
        {coverPhotoUrl !== null && (
          <img
            key={coverPhotoUrl}
            src={coverPhotoUrl}
            alt=""
            loading="lazy"
            // Else the browser draws a mark of its own.
            onError={(event) => event.currentTarget.classList.add('invisible')}
            className="size-full object-cover"
          />
        )}
      </span>
      <span className="flex min-w-0 grow flex-col gap-0.5">
        {productNameText === null ? (
          <Skeleton className="h-4 w-48 max-w-full" />
        ) : (
          <span className="line-clamp-2 text-sm font-medium wrap-anywhere">{productNameText}</span>
        )}
        <span className="text-xs text-ink-faint tabular-nums">{detailText}</span>
      </span>
      <ChevronRightIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
    </button>
  );
}
