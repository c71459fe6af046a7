import type { PublicComment } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { dateOfUnixSeconds } from '#executor/platforms/mercari/readings/mercariListPositions.ts';
import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';

export const MERCARI_COMMENT_MAX_CODE_POINTS = 1000;

export function codePointCountOf(text: string): number {
  return [...text].length;
}

export function isMercariCommentBodySendable(body: string): boolean {
  return body.trim() !== '' && codePointCountOf(body) <= MERCARI_COMMENT_MAX_CODE_POINTS;
}

export function isDeletableMercariCommentId(externalCommentId: string): boolean {
  return /^\d+$/.test(externalCommentId);
}

export function readSentMercariCommentId(body: unknown): string | null {
  return idOfDoneAnswer(body);
}

export function readDeletedMercariCommentId(body: unknown): string | null {
  return idOfDoneAnswer(body);
}

/** From the answer to the item detail request. */
export function readMercariPageComments(body: unknown): readonly PublicComment[] | null {
  const sellerId = idTextOf(fieldOf(body, ['data', 'seller', 'id']));
  const comments = fieldOf(body, ['data', 'comments']);
  if (sellerId === null || !Array.isArray(comments)) return null;
  const commentsRead = comments
    .map((comment) => commentOf(comment, sellerId))
    .filter((comment) => comment !== null);
  return commentsRead.length === comments.length ? commentsRead : null;
}

function commentOf(comment: unknown, sellerId: string): PublicComment | null {
  const externalCommentId = idTextOf(fieldOf(comment, ['id']));
  const writerId = idTextOf(fieldOf(comment, ['user', 'id']));
  const postedAt = dateOfUnixSeconds(fieldOf(comment, ['created']));
  const message = fieldOf(comment, ['message']);
  if (externalCommentId === null || writerId === null || !postedAt) return null;
  if (typeof message !== 'string') return null;
  return {
    externalCommentId,
    body: message.replace(/\r\n?/g, '\n'),
    isWrittenBySeller: writerId === sellerId,
    postedAt,
    writerName: nonEmptyTextOf(fieldOf(comment, ['user', 'name'])),
    isDeletedBySeller: fieldOf(comment, ['user', 'status']) === 'dead',
  };
}

function idOfDoneAnswer(body: unknown): string | null {
  return fieldOf(body, ['result']) === 'OK' ? idTextOf(fieldOf(body, ['data', 'id'])) : null;
}
