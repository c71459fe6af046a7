import {
  type DesktopNoticeDestination,
  desktopNoticeDestinationOf,
} from '#screens/frame/notices/desktopNoticePolicy.ts';

export const MAX_DESKTOP_NOTICE_TITLE_LENGTH = 200;
export const MAX_DESKTOP_NOTICE_BODY_LENGTH = 1000;

/** The system forgets the click on a notice that nobody holds. */
export const MAX_HELD_OS_NOTICES = 50;

enum DesktopNoticeDropReason {
  SENDER_NOT_MAIN_WINDOW = 'SENDER_NOT_MAIN_WINDOW',
  MALFORMED_NOTICE = 'MALFORMED_NOTICE',
}

type DesktopNoticeDecision =
  | {
      readonly isShown: true;
      readonly title: string;
      readonly body: string;
      readonly destination: DesktopNoticeDestination;
    }
  | { readonly isShown: false; readonly dropReason: DesktopNoticeDropReason };

export function decideDesktopNoticeShowing(
  notice: unknown,
  isFromMainWindow: boolean,
): DesktopNoticeDecision {
  if (!isFromMainWindow) {
    return { isShown: false, dropReason: DesktopNoticeDropReason.SENDER_NOT_MAIN_WINDOW };
  }
  const {
    title,
    body,
    destination: sentDestination,
  }: Readonly<Record<string, unknown>> = Object(notice);
  const destination = desktopNoticeDestinationOf(sentDestination);
  if (typeof title !== 'string' || title === '' || typeof body !== 'string' || !destination) {
    return { isShown: false, dropReason: DesktopNoticeDropReason.MALFORMED_NOTICE };
  }
  return {
    isShown: true,
    title: firstCharactersOf(title, MAX_DESKTOP_NOTICE_TITLE_LENGTH),
    body: firstCharactersOf(body, MAX_DESKTOP_NOTICE_BODY_LENGTH),
    destination,
  };
}

function firstCharactersOf(text: string, count: number): string {
  return [...text].slice(0, count).join('');
}
