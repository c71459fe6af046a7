/** Stands in the place of a screen that is still being built. */
export function NotBuiltScreen() {
  return <p className="p-8 text-center text-ink-soft">この画面はまだ準備中です。</p>;
}
