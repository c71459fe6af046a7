import {
  type ProductScreenFocus,
  productScreenAnchorIdOf,
  productScreenAnchorOrderOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';

const ARRIVAL_EVENT_NAME = 'selvio-arrival';

/** Scrolls to the first of its places that the page has, and stands in what is still missing there. */
export function scrollToProductScreenFocus(focus: ProductScreenFocus): void {
  const anchor = productScreenAnchorOrderOf(focus)
    .map((id) => document.getElementById(id))
    .find((element) => element);
  if (!anchor) return;
  const fold = anchor.closest('details');
  if (fold) fold.open = true;
  anchor.dispatchEvent(new Event(ARRIVAL_EVENT_NAME));
  const isMotionReduced = matchMedia('(prefers-reduced-motion: reduce)').matches;
  anchor.scrollIntoView({ block: 'start', behavior: isMotionReduced ? 'auto' : 'smooth' });
  const missingField = anchor.querySelector<HTMLElement>('[data-required-missing]');
  missingField?.focus({ preventScroll: true });
}

/** For a section that shows only a summary until it is opened. */
export function listenForArrivalAt(focus: ProductScreenFocus, onArrival: () => void): () => void {
  const anchor = document.getElementById(productScreenAnchorIdOf(focus));
  anchor?.addEventListener(ARRIVAL_EVENT_NAME, onArrival);
  return () => anchor?.removeEventListener(ARRIVAL_EVENT_NAME, onArrival);
}
