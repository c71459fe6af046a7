import { DevelopmentOnlyPagePath } from '#screens/navigation/screenPaths/developmentOnlyPaths.ts';
import { CONTACT_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';

/** The server's own contact page, for sellers who can't open the contact screen. */
export const SERVER_CONTACT_PAGE_PATH = '/contact/';

/** A link of the frame that belongs to none of its screens. */
export type FrameLink = {
  readonly label: string;
  readonly destination: string;
  /** It leads to a page of the server, not to a screen. */
  readonly isOutsideScreenBundle: boolean;
};

export function contactLinkOn(hostKind: ScreenHostKind): FrameLink {
  const isWebScreen = hostKind === ScreenHostKind.WEB_SCREEN;
  return {
    label: '問い合わせ',
    destination: isWebScreen ? SERVER_CONTACT_PAGE_PATH : CONTACT_SCREEN_PATH_IN_FRAME,
    isOutsideScreenBundle: isWebScreen,
  };
}

/** Some links lead to pages that only development has: whoever draws them leaves those out. */
export function frameSubLinksOn(hostKind: ScreenHostKind): readonly FrameLink[] {
  const contactLink = contactLinkOn(hostKind);
  return hostKind === ScreenHostKind.WEB_SCREEN
    ? [contactLink]
    : [
        contactLink,
        {
          label: '画面の見本',
          destination: DevelopmentOnlyPagePath.SCREEN_SAMPLES,
          isOutsideScreenBundle: false,
        },
      ];
}
