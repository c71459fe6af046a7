import { SWITCH_TO_THIS_PC_GUIDE_TEXT } from '#screens/catalogue/platformLogins/platformLoginBandWords.ts';
import type {
  PlatformAccountLine,
  PlatformCard,
} from '#screens/session/platformLogin/platformCards.ts';
import { relinquishmentButtonOf } from './accountRelinquishment.ts';
import { platformLogoutButtonOf } from './platformLogout.ts';

export enum PlatformOtherOperationKind {
  LOG_OUT = 'log-out',
  RELINQUISH_ACCOUNT = 'relinquish-account',
  REMOVE_PLATFORM = 'remove-platform',
}

/** What the seller does to a marketplace now and then. */
export type PlatformOtherOperation = { readonly label: string; readonly description: string } & (
  | {
      readonly kind: PlatformOtherOperationKind.LOG_OUT;
      /** Only the main PC logs in and out. */
      readonly isPressable: boolean;
    }
  | {
      readonly kind: PlatformOtherOperationKind.RELINQUISH_ACCOUNT;
      readonly accountLine: PlatformAccountLine;
    }
  | { readonly kind: PlatformOtherOperationKind.REMOVE_PLATFORM }
);

export function platformOtherOperationsOf(
  { platformName, isSelected, accountLines }: PlatformCard,
  {
    canLogOut,
    otherOperatingDeviceName,
  }: {
    readonly canLogOut: boolean;
    /** Null when this PC is the main PC, or none is chosen. */
    readonly otherOperatingDeviceName: string | null;
  },
): readonly PlatformOtherOperation[] {
  const linesInUse = accountLines.filter((line) => line.isInUse);
  const logout: PlatformOtherOperation = {
    kind: PlatformOtherOperationKind.LOG_OUT,
    label: platformLogoutButtonOf(false).label,
    description:
      otherOperatingDeviceName === null
        ? `この PC の${platformName}からログアウトします`
        : `ログインとログアウトは、メイン PC『${otherOperatingDeviceName}』で行います。${SWITCH_TO_THIS_PC_GUIDE_TEXT}`,
    isPressable: otherOperatingDeviceName === null,
  };
  const removal: PlatformOtherOperation = {
    kind: PlatformOtherOperationKind.REMOVE_PLATFORM,
    label: '利用するフリマから外す',
    description: `${platformName}を Selvio で使うのをやめます`,
  };
  return [
    ...(canLogOut && isSelected ? [logout] : []),
    ...linesInUse.map(
      (accountLine): PlatformOtherOperation => ({
        kind: PlatformOtherOperationKind.RELINQUISH_ACCOUNT,
        label: relinquishmentButtonOf(false).label,
        description:
          linesInUse.length > 1
            ? accountLine.accountText
            : '別のアカウントに切り替えるときに使います',
        accountLine,
      }),
    ),
    ...(isSelected ? [removal] : []),
  ];
}
