/** A yes-or-no question to the seller. */
export type Confirmation = {
  readonly title: string;
  /** Empty when there is none. */
  readonly description: string;
  readonly sections: readonly ConfirmationSection[];
  readonly confirmLabel: string;
  readonly cancelLabel?: string;
};

export type ConfirmationSection = {
  readonly heading: string;
  readonly lines: readonly string[];
  readonly errorNumber?: string;
};
