/** For what stands on the path of the screen before it, and begins anew all the same. */
export function scrollScreenToTop(): void {
  const screenArea = document.querySelector('[data-framed-screen-area]');
  (screenArea ?? document.documentElement).scrollTo({ top: 0 });
}
