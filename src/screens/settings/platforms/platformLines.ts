import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { loginStandingStateTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  PlatformMarkCorner,
  PlatformMarkFrame,
  type PlatformMarkLook,
  PlatformMarkPictureTone,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';

export type PlatformLine = {
  readonly platformCode: string;
  readonly platformName: string;
  /** Null for a marketplace on which the seller has nothing. */
  readonly platformCard: PlatformCard | null;
  readonly isAddable: boolean;
};

export type PlatformLineGroup = {
  readonly groupTitle: string;
  readonly areSelectedPlatforms: boolean;
  readonly platformLines: readonly PlatformLine[];
};

export function addablePlatformsOf(
  declaredPlatforms: readonly DeclaredPlatform[],
  selectedPlatformCodes: readonly string[],
): readonly DeclaredPlatform[] {
  return declaredPlatforms.filter(
    (platform) => !selectedPlatformCodes.includes(platform.platformCode),
  );
}

export function platformLineGroupsOf(
  platformCards: readonly PlatformCard[],
  addablePlatforms: readonly DeclaredPlatform[] = [],
): readonly PlatformLineGroup[] {
  const unselectedCards = platformCards.filter((card) => !card.isSelected);
  const addableCodes = new Set(addablePlatforms.map((platform) => platform.platformCode));
  const groups = [
    {
      groupTitle: '利用するフリマ',
      areSelectedPlatforms: true,
      platformLines: platformCards.filter((card) => card.isSelected).map(lineOfCard),
    },
    {
      groupTitle: '利用していないフリマ',
      areSelectedPlatforms: false,
      platformLines: [
        ...addablePlatforms.map(({ platformCode, platformName }) => ({
          platformCode,
          platformName,
          platformCard: unselectedCards.find((card) => card.platformCode === platformCode) ?? null,
          isAddable: true,
        })),
        ...unselectedCards.filter((card) => !addableCodes.has(card.platformCode)).map(lineOfCard),
      ],
    },
  ];
  return groups.filter((group) => group.platformLines.length > 0);
}

export function platformLineSummaryOf({ stateText, loginStanding, accountLines }: PlatformCard): {
  readonly text: string;
  readonly tone: SummaryTone;
} {
  if (stateText !== null) return { text: stateText, tone: SummaryTone.ATTENTION };
  const loginText = loginStanding && loginStandingStateTextOf(loginStanding);
  if (loginStanding && loginText !== null) {
    const isBeingChecked = loginStanding.standing === PlatformLoginStanding.LOGIN_BEING_CHECKED;
    return { text: loginText, tone: isBeingChecked ? SummaryTone.PLAIN : SummaryTone.ATTENTION };
  }
  return {
    text: accountLines.map((line) => line.accountText).join('・') || 'アカウントがありません',
    tone: SummaryTone.PLAIN,
  };
}

export function platformLineMarkLookOf({ loginStanding }: PlatformCard): PlatformMarkLook {
  return loginStanding ? LOOK_BY_LOGIN_STANDING[loginStanding.standing] : FAINT_LOOK;
}

export function platformLineMarkLookOfLine({ platformCard }: PlatformLine): PlatformMarkLook {
  return platformCard ? platformLineMarkLookOf(platformCard) : FAINT_LOOK;
}

export function selectedPlatformRemovalConfirmationOf(platformName: string): Confirmation {
  return {
    title: `${platformName}を利用するフリマから外しますか？`,
    description: `外しても、${platformName}のアカウント・出品の既定値・商品ごとの出品先の設定は消えません。再度追加すると、そのまま使えます。`,
    sections: [],
    confirmLabel: '外す',
  };
}

function lineOfCard(platformCard: PlatformCard): PlatformLine {
  const { platformCode, platformName } = platformCard;
  return { platformCode, platformName, platformCard, isAddable: false };
}

const FAINT_LOOK: PlatformMarkLook = {
  frame: PlatformMarkFrame.NONE,
  corner: PlatformMarkCorner.NONE,
  pictureTone: PlatformMarkPictureTone.FAINT,
};

const SOLID_LOOK: PlatformMarkLook = {
  frame: PlatformMarkFrame.SOLID,
  corner: PlatformMarkCorner.NONE,
  pictureTone: PlatformMarkPictureTone.COLORED,
};

const LOOK_BY_LOGIN_STANDING: Readonly<Record<PlatformLoginStanding, PlatformMarkLook>> = {
  [PlatformLoginStanding.LOGGED_IN]: SOLID_LOOK,
  [PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED]: {
    ...SOLID_LOOK,
    corner: PlatformMarkCorner.ATTENTION,
  },
  [PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT]: {
    ...SOLID_LOOK,
    corner: PlatformMarkCorner.ATTENTION,
  },
  [PlatformLoginStanding.LOGIN_NEEDED]: { ...SOLID_LOOK, corner: PlatformMarkCorner.LOGIN },
  [PlatformLoginStanding.LOGIN_BEING_CHECKED]: {
    ...SOLID_LOOK,
    pictureTone: PlatformMarkPictureTone.GRAY,
  },
};
