/** Else a seller who thinks of her next listings changes all that is on sale. */
export function DefaultsReachNote() {
  return (
    <p className="text-xs text-ink-faint">
      既定を変えると、出品中の商品にも反映します。商品で別の値を選んでいるときは変わりません。
    </p>
  );
}
