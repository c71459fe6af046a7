/** Takes the value out of the set, or puts it in. */
export function withToggled<Value>(values: ReadonlySet<Value>, value: Value): ReadonlySet<Value> {
  const toggled = new Set(values);
  if (!toggled.delete(value)) toggled.add(value);
  return toggled;
}
