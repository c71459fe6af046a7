import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
  productScreenAnchorOrderOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';

/** Scrolls to the first of these places that the page has, and stands in what is still missing there. */
export function scrollToFirstProductScreenAnchor(anchorIds: readonly string[]): void {
  const anchor = anchorIds.map((id) => document.getElementById(id)).find((element) => element);
  if (!anchor) return;
  const fold = anchor.closest('details');
  if (fold) fold.open = true;
  const isMotionReduced = matchMedia('(prefers-reduced-motion: reduce)').matches;
  anchor.scrollIntoView({ block: 'start', behavior: isMotionReduced ? 'auto' : 'smooth' });
  const missingField = anchor.querySelector<HTMLElement>('[data-required-missing]');
  missingField?.focus({ preventScroll: true });
}

export function scrollToProductScreenAnchor(anchorId: string): void {
  scrollToFirstProductScreenAnchor([
    anchorId,
    productScreenAnchorIdOf({ kind: ProductScreenFocusKind.ATTENTIONS }),
  ]);
}

export function scrollToProductScreenFocus(focus: ProductScreenFocus): void {
  scrollToFirstProductScreenAnchor(productScreenAnchorOrderOf(focus));
}
