import {
  type ProductScreenFocus,
  productScreenAnchorOrderOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';

/** Scrolls to the first of its places that the page has, and stands in what is still missing there. */
export function scrollToProductScreenFocus(focus: ProductScreenFocus): void {
  const anchor = productScreenAnchorOrderOf(focus)
    .map((id) => document.getElementById(id))
    .find((element) => element);
  if (!anchor) return;
  const fold = anchor.closest('details');
  if (fold) fold.open = true;
  const isMotionReduced = matchMedia('(prefers-reduced-motion: reduce)').matches;
  anchor.scrollIntoView({ block: 'start', behavior: isMotionReduced ? 'auto' : 'smooth' });
  const missingField = anchor.querySelector<HTMLElement>('[data-required-missing]');
  missingField?.focus({ preventScroll: true });
}
