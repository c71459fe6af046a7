import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { SCREEN_FRAME_ROOT_PATH } from '#screens/navigation/screenPaths/screenPaths.ts';
import { type FramedScreen, isFramedScreenLineSelected } from '../navigation/framedScreen.ts';

type FramedScreenLinkInputs = {
  readonly framedScreen: FramedScreen;
  readonly lineClass: (isSelected: boolean) => string;
  /** Runs with the press, also while the seller is still asked about unsaved work. */
  readonly onLinkFollowed?: () => void;
  /** Tells on which paths the line is marked as selected, where it also stands for other screens. */
  readonly lineSelection?: FramedScreen;
  readonly children: ReactNode;
};

/** A line or tab that leads to a screen of the frame. */
export function FramedScreenLink({
  framedScreen,
  lineClass,
  onLinkFollowed,
  lineSelection = framedScreen,
  children,
}: FramedScreenLinkInputs) {
  const { pathname } = useLocation();
  const isSelected = isFramedScreenLineSelected(lineSelection, pathname);
  return (
    <LinkConfirmingLeaving
      to={`${SCREEN_FRAME_ROOT_PATH}/${framedScreen.screenPath}`}
      aria-current={isSelected ? 'page' : undefined}
      className={lineClass(isSelected)}
      onClick={onLinkFollowed}
    >
      {children}
    </LinkConfirmingLeaving>
  );
}

type FramedScreenIconInputs = {
  readonly framedScreen: Pick<FramedScreen, 'lineIcon' | 'phoneTabIcon'>;
  readonly className?: string;
  readonly strokeWidth?: number;
};

export function FramedScreenIcon({
  framedScreen: { lineIcon, phoneTabIcon },
  className,
  strokeWidth = 2,
}: FramedScreenIconInputs) {
  const Icon = phoneTabIcon ?? lineIcon;
  return Icon && <Icon className={className} strokeWidth={strokeWidth} aria-hidden="true" />;
}
