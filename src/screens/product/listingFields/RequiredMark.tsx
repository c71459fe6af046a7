/** Beside the name of a field that the marketplace requires and that has no value yet. */
export function RequiredMark() {
  return <span className="text-xs font-semibold text-warning">必須</span>;
}
