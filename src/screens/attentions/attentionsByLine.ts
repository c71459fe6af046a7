import {
  type AccountPlatform,
  attentionLineIdentityOf,
} from '#screens/catalogue/product/attentionLines.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';

/** What `readValue` gives for the attentions of each line, in their order. A line without any has no entry. */
export function valuesByAttentionLineOf<
  LineAttention extends Pick<Attention, 'kind' | 'platformAccountId'>,
  Value,
>(
  attentions: readonly LineAttention[] | undefined,
  accountPlatforms: readonly AccountPlatform[],
  readValue: (attention: LineAttention) => Value | null,
): ReadonlyMap<string, readonly Value[]> {
  const valuesByLine = new Map<string, Value[]>();
  for (const attention of attentions ?? []) {
    const value = readValue(attention);
    if (value === null) continue;
    const lineIdentity = attentionLineIdentityOf(attention, accountPlatforms);
    const earlierValues = valuesByLine.get(lineIdentity);
    if (earlierValues) earlierValues.push(value);
    else valuesByLine.set(lineIdentity, [value]);
  }
  return valuesByLine;
}
