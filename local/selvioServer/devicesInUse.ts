import type { SellerLogin } from './sellerTokens.ts';

/** For this long after a press, the seller may press something more. */
const MILLISECONDS_IN_USE = 10 * 60 * 1000;

type Use = {
  readonly userId: number;
  readonly usedAt: number;
  readonly openedProductId: string | undefined;
};

/** Where sellers are at work. A device is known by its login, which all of its windows share. */
export class DevicesInUse {
  readonly #useByLoginId = new Map<string, Use>();

  /** What a screen reads again by itself doesn't count as use. */
  takeRequest({ loginId, userId }: SellerLogin, request: AnsweredRequest): void {
    const before = this.#useByLoginId.get(loginId);
    const openedProductId =
      request.key === 'GET api/products/{product_id}/'
        ? request.slots.product_id
        : before?.openedProductId;
    if (!request.hasChanged && openedProductId === before?.openedProductId) return;
    this.#useByLoginId.set(loginId, { userId, usedAt: request.at.getTime(), openedProductId });
  }

  isOtherInUse({ loginId, userId }: SellerLogin, now: Date): boolean {
    return [...this.#useByLoginId].some(
      ([otherLoginId, use]) =>
        otherLoginId !== loginId &&
        use.userId === userId &&
        now.getTime() - use.usedAt < MILLISECONDS_IN_USE,
    );
  }
}

type AnsweredRequest = {
  /** Of its route. */
  readonly key: string;
  readonly slots: Readonly<Record<string, string>>;
  readonly hasChanged: boolean;
  readonly at: Date;
};
