import type { NamedPlatform } from './platformNames.ts';

export type PlatformChoice = {
  readonly platform: Pick<NamedPlatform, 'platformCode' | 'platformName'>;
  readonly isChosen: boolean;
  /** A text makes the choice unavailable and says why; absent or empty, it is available. */
  readonly unavailableReason?: string;
};

export enum PlatformChoiceStatusTone {
  PLAIN = 'plain',
  ON_SALE = 'on-sale',
  ATTENTION = 'attention',
  DANGER = 'danger',
}

export enum PlatformChoiceListShape {
  FRAMED = 'framed',
  LINED = 'lined',
}

export enum PlatformChoiceLineActionKind {
  LOG_IN = 'log-in',
  OPEN_PRODUCT_PAGE = 'open-product-page',
}

export type PlatformChoiceLineActionWords = {
  readonly accessibleName: string;
  /** Null when the button shows only a mark. */
  readonly visibleText: string | null;
  readonly hint: string | null;
};

/** What a press makes of the choice; null when it changes nothing. */
export function nextChosenOf(choice: PlatformChoice): boolean | null {
  return choice.unavailableReason ? null : !choice.isChosen;
}

export function chosenPlatformCodesOf(choices: readonly PlatformChoice[]): readonly string[] {
  return choices.filter((choice) => choice.isChosen).map((choice) => choice.platform.platformCode);
}

export function unavailablePlatformChoicesOf(
  choices: readonly PlatformChoice[],
): readonly Required<Pick<PlatformChoice, 'platform' | 'unavailableReason'>>[] {
  return choices.flatMap(({ platform, unavailableReason }) =>
    unavailableReason ? [{ platform, unavailableReason }] : [],
  );
}

export function platformChoiceLineActionWordsOf(
  kind: PlatformChoiceLineActionKind,
  platformName: string,
): PlatformChoiceLineActionWords {
  switch (kind) {
    case PlatformChoiceLineActionKind.LOG_IN:
      return {
        accessibleName: `${platformName}にログインする`,
        visibleText: 'ログインする',
        hint: null,
      };
    case PlatformChoiceLineActionKind.OPEN_PRODUCT_PAGE:
      return {
        accessibleName: `${platformName}の商品ページを開く`,
        visibleText: null,
        hint: '商品ページを開く',
      };
  }
}
