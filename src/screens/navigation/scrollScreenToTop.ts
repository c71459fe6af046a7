/** New content in the same screen would otherwise stay scrolled as the old one was. */
export function scrollScreenToTop(): void {
  const screenArea = document.querySelector('[data-framed-screen-area]');
  (screenArea ?? document.documentElement).scrollTo({ top: 0 });
}
