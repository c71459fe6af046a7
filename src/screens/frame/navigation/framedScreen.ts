import type { LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { FrameCountKind } from '#screens/navigation/frameCounts.ts';
import type { ReachedScreen } from '#screens/navigation/openedFramedScreen.ts';
import type { PageColumnWidth, ScreenTitleSwitchGroup } from '#screens/navigation/topBarPolicy.ts';

/** The side bar shows the groups in this order. */
export enum FramedScreenGroup {
  DAILY = 'daily',
  OCCASIONAL = 'occasional',
  ACCOUNT = 'account',
}

export type FramedScreen = ReachedScreen & {
  readonly page: ComponentType;
  readonly phoneTabIcon?: LucideIcon;
  /** For a screen without a phone tab. */
  readonly lineIcon?: LucideIcon;
  /** Daily when absent. */
  readonly screenGroup?: FramedScreenGroup;
  readonly countMarkKind?: FrameCountKind;
  readonly titleSwitchGroup?: ScreenTitleSwitchGroup;
  readonly pageColumnWidth?: PageColumnWidth;
  readonly moreSheetEntranceLabel?: string;
  readonly isShownOnlyWithThisPc?: boolean;
  readonly hasPagesBelow?: boolean;
};
