import { PackageIcon, TriangleAlertIcon } from 'lucide-react';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  DuplicateProductPair,
  PairedProduct,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { photoEdgeClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';

type Platforms = Parameters<typeof platformNameOf>[1];

/** Two products side by side, and in what they differ. */
export function DuplicateProductPairCards({
  pair: { differingAttributes, products },
  platforms,
}: {
  readonly pair: DuplicateProductPair;
  readonly platforms: Platforms;
}) {
  const differingWords = differingAttributes.flatMap((code) => ATTRIBUTE_WORDS.get(code) ?? []);
  return (
    // biome-ignore lint/a11y/useSemanticElements: no fields of a form
    <div
      role="group"
      aria-label="同じ品物かもしれない 2 つの商品"
      className="grid grid-cols-2 gap-3"
    >
      {products.map((product) => (
        <ProductCard key={product.productId} product={product} platforms={platforms} />
      ))}
      {differingWords.length > 0 && (
        <p className="col-span-2 flex items-center gap-1.5 text-sm text-warning">
          <TriangleAlertIcon aria-hidden="true" className="size-4 shrink-0" />
          {differingWords.join('・')}が違います
        </p>
      )}
    </div>
  );
}

const ATTRIBUTE_WORDS: ReadonlyMap<string, string> = new Map([
  ['MANAGEMENT_NUMBER', '管理番号'],
  ['COLOR', '色'],
  ['QUANTITY', '数量'],
  ['PRODUCT_CODE', '品番'],
]);

function ProductCard({
  product: { basePrice, coverImage, name, platformCodesOnSale, productId, totalStock },
  platforms,
}: {
  readonly product: PairedProduct;
  readonly platforms: Platforms;
}) {
  return (
    <div className={cn(surfaceClass, 'flex min-w-0 flex-col items-start gap-2 p-3 text-sm')}>
      {coverImage.signedUrl ? (
        <img
          src={coverImage.signedUrl}
          alt=""
          className={cn('aspect-square w-full rounded-lg bg-fill object-cover', photoEdgeClass)}
        />
      ) : (
        <span className="flex aspect-square w-full items-center justify-center rounded-lg bg-fill text-mark">
          <PackageIcon aria-hidden="true" className="size-8" />
        </span>
      )}
      <p className="line-clamp-2 font-medium wrap-anywhere">{name}</p>
      <p className="text-xs text-ink-soft tabular-nums">
        ¥{basePrice.toLocaleString('ja-JP')} ・ 在庫 {totalStock}
      </p>
      {platformCodesOnSale.length === 0 ? (
        <p className="text-xs text-ink-faint">出品なし</p>
      ) : (
        <ul className="flex flex-col gap-1 text-xs">
          {platformCodesOnSale.map((platformCode) => {
            const platformName = platformNameOf(platformCode, platforms);
            return (
              <li key={platformCode} className="flex items-center gap-1.5">
                <PlatformLogo platform={{ platformCode, platformName }} isDecorative />
                {platformName}で出品中
              </li>
            );
          })}
        </ul>
      )}
      <LinkConfirmingLeaving
        to={productScreenPathOf(productId)}
        className={cn(buttonLinkClass, 'mt-auto -ml-2')}
      >
        商品を開く
      </LinkConfirmingLeaving>
    </div>
  );
}
