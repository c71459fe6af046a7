import { redactPersonalValuesInText } from '#executor/platformSessions/triage/personalValueRedaction.ts';
import {
  isJsonObject,
  type JsonObject,
  jsonObjectOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import { isHtmlDocument } from '#executor/platforms/rakuma/pages/rakumaHtmlText.ts';

export function isServerActionAccepted(bodyText: string): boolean {
  return replyObjectOf(bodyText)?.isSuccessful === true;
}

export function temporaryImageIdOf(bodyText: string): string | null {
  const reply = replyObjectOf(bodyText);
  if (reply?.isSuccessful !== true || !isJsonObject(reply.data)) return null;
  const { tempImgId } = reply.data;
  return typeof tempImgId === 'string' || typeof tempImgId === 'number' ? String(tempImgId) : null;
}

/** For developers, about an answer that did not accept. */
export function serverActionReplyClueOf(bodyText: string): string {
  const lineCount = bodyText.split('\n').filter((line) => line.trim() !== '').length;
  const reply = replyObjectOf(bodyText);
  return [
    `RSC の行 ${lineCount}`,
    reply ? `isSuccessful の値 ${shownValueOf(reply.isSuccessful)}` : 'isSuccessful の行 無し',
    ...(isHtmlDocument(bodyText) ? ['HTML の頁'] : []),
  ].join('・');
}

function shownValueOf(value: unknown): string {
  return redactPersonalValuesInText(JSON.stringify(value)).slice(0, 20);
}

function replyObjectOf(bodyText: string): JsonObject | null {
  const objects = bodyText
    .split('\n')
    .filter((line) => line.includes('"isSuccessful"'))
    .map(objectOfLine);
  return objects.find((object) => object && Object.hasOwn(object, 'isSuccessful')) ?? null;
}

function objectOfLine(line: string): JsonObject | null {
  return (
    jsonObjectOf(line.slice(line.indexOf(':') + 1)) ??
    jsonObjectOf(line) ??
    jsonObjectOf(line.slice(Math.max(line.indexOf('{'), 0)))
  );
}
