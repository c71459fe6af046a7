import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** Never empty. One with a path is a link to that screen. */
export type NoticeTextPiece = {
  readonly text: string;
  readonly isErrorNumber: boolean;
  readonly screenPath: string | null;
};

/** Joined, the pieces are the notice's text. */
export function noticeTextPiecesOf(notice: CustomerNotice): readonly NoticeTextPiece[] {
  const { text, errorNumber, screenLink } = notice;
  const linkStart = screenLink?.label ? text.indexOf(screenLink.label) : -1;
  if (!screenLink || linkStart < 0) return plainPiecesOf(text, errorNumber);
  return [
    ...plainPiecesOf(text.slice(0, linkStart), errorNumber),
    { text: screenLink.label, isErrorNumber: false, screenPath: screenLink.screenPath },
    ...plainPiecesOf(text.slice(linkStart + screenLink.label.length), errorNumber),
  ];
}

/** The number follows the text only when the text does not name it itself. */
export function isErrorNumberAppended({ text, errorNumber }: CustomerNotice): boolean {
  return !text.includes(errorNumber);
}

function plainPiecesOf(text: string, errorNumber: string): readonly NoticeTextPiece[] {
  const parts = errorNumber === '' ? [text] : text.split(errorNumber);
  return parts
    .flatMap((part, index) => [
      ...(index > 0 ? [{ text: errorNumber, isErrorNumber: true, screenPath: null }] : []),
      { text: part, isErrorNumber: false, screenPath: null },
    ])
    .filter((piece) => piece.text !== '');
}
