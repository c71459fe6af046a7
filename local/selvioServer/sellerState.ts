import { z } from 'zod';
import { productRecord } from './products/product.ts';

/** A login that the local server always knows. */
export const DEMO_SELLER = {
  userId: 1,
  username: 'seller@selvio.example',
  password: 'selvio-local',
} as const;

const partRecords = new Map<string, z.ZodType>();

const sellerRecord = z.object({
  userId: z.int(),
  username: z.string(),
  password: z.string(),
  products: z.array(productRecord).default([]),
  /** See `sellerPart`. */
  parts: z
    .record(z.string(), z.unknown())
    .default({})
    .transform((parts) =>
      Object.fromEntries(
        [...partRecords].map(([name, record]) => [name, record.parse(parts[name] ?? {})]),
      ),
    ),
});

/** Everything that the server keeps. It is JSON, as it is written to a file. */
export const serverStateRecord = z.object({
  lastId: z.int().default(1000),
  /** By name. */
  masters: z.record(z.string(), z.unknown()).default({}),
  sellers: z.array(sellerRecord).default(() => [sellerRecord.parse(DEMO_SELLER)]),
});

export type SellerState = z.infer<typeof sellerRecord>;
export type ServerState = z.infer<typeof serverStateRecord>;

export function sellerOf(
  { sellers }: ServerState,
  { userId }: { readonly userId: number } = DEMO_SELLER,
): SellerState {
  const seller = sellers.find((one) => one.userId === userId);
  if (!seller) throw new Error(`The server has no seller ${userId}.`);
  return seller;
}

/** No two things of the server share an id, so a mixed-up one is never found. */
export function newId(state: ServerState): number {
  state.lastId += 1;
  return state.lastId;
}

/**
 * What a folder keeps for each seller beside the products. Nobody else has to know of it. Every field
 * needs a default.
 */
export function sellerPart<Part extends z.ZodType<object>>(
  name: string,
  record: Part,
): (seller: SellerState) => z.infer<Part> {
  partRecords.set(name, record);
  return ({ parts }) => parts[name] as z.infer<Part>; // read with this very record
}
