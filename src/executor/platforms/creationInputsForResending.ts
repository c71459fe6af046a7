type ListingWithTask = { readonly listingTaskId: string };

type RememberedInput<Input> = {
  readonly input: Input;
  readonly contentText: string;
  readonly rememberedAt: Date;
};

/**
 * What a listing was last sent with, kept in memory: sent again unchanged and in time, the marketplace
 * refuses it as a duplicate in place of listing the product twice.
 */
export class CreationInputsForResending<Input> {
  readonly #windowMilliseconds: number;
  readonly #rememberedByListingTaskId = new Map<string, RememberedInput<Input>>();

  constructor(windowMilliseconds: number) {
    this.#windowMilliseconds = windowMilliseconds;
  }

  remember(listing: ListingWithTask, input: Input, now: Date): void {
    this.#forgetOutdated(now);
    this.#rememberedByListingTaskId.set(listing.listingTaskId, {
      input,
      contentText: contentTextOf(listing),
      rememberedAt: now,
    });
  }

  inputForResending(listing: ListingWithTask, now: Date): Input | null {
    const remembered = this.#rememberedByListingTaskId.get(listing.listingTaskId);
    if (remembered?.contentText !== contentTextOf(listing)) return null;
    const age = now.getTime() - remembered.rememberedAt.getTime();
    return age >= 0 && age <= this.#windowMilliseconds ? remembered.input : null;
  }

  forget(listingTaskId: string): void {
    this.#rememberedByListingTaskId.delete(listingTaskId);
  }

  /** Most listings succeed, and nobody asks for their input again. */
  #forgetOutdated(now: Date): void {
    for (const [listingTaskId, { rememberedAt }] of this.#rememberedByListingTaskId) {
      const age = now.getTime() - rememberedAt.getTime();
      if (age > this.#windowMilliseconds) this.forget(listingTaskId);
    }
  }
}

/** Without what differs between two attempts at the same content. */
function contentTextOf(listing: ListingWithTask): string {
  return JSON.stringify({ ...listing, previouslySentTitle: null, claimedAt: null });
}
