import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';

export enum UnsavedWorkKind {
  /** Photos lined up on the photo screen and not posted. */
  PHOTO_LINEUP = 'photoLineup',
  PRODUCT_INPUT = 'productInput',
  SETTINGS_INPUT = 'settingsInput',
}

const UNSAVED_CHANGES_CONFIRMATION: Confirmation = {
  title: '保存していない変更があります',
  description: '移動すると、入力した内容は消えます。',
  sections: [],
  confirmLabel: '移動する',
};

/** For what the logout could not save first. */
export const UNSAVED_AT_LOGOUT_CONFIRMATION: Confirmation = {
  ...UNSAVED_CHANGES_CONFIRMATION,
  description: 'ログアウトすると、入力した内容は消えます。',
  confirmLabel: 'ログアウト',
};

const PHOTO_LINEUP_CONFIRMATION: Confirmation = {
  title: '投稿していない写真があります',
  description: '移動すると、並べた写真は消えます。',
  sections: [],
  confirmLabel: '移動する',
};

/** The question before the opened screen is left; null when nothing would be lost. */
export function leavingScreenConfirmationOf(
  reportedKinds: readonly UnsavedWorkKind[],
): Confirmation | null {
  if (reportedKinds.includes(UnsavedWorkKind.PHOTO_LINEUP)) return PHOTO_LINEUP_CONFIRMATION;
  return reportedKinds.length > 0 ? UNSAVED_CHANGES_CONFIRMATION : null;
}

export function leavingConfirmationForLinkOf({
  openedPath,
  destinationPath,
  unsavedWorkKinds,
}: {
  readonly openedPath: string;
  readonly destinationPath: string;
  readonly unsavedWorkKinds: readonly UnsavedWorkKind[];
}): Confirmation | null {
  return destinationPath === openedPath ? null : leavingScreenConfirmationOf(unsavedWorkKinds);
}

export function isPhotoLineupLostOnLeaving({
  lineupProductCount,
  isPosting,
}: {
  readonly lineupProductCount: number;
  readonly isPosting: boolean;
}): boolean {
  return lineupProductCount > 0 && !isPosting;
}
