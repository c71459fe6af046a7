import * as z from 'zod/mini';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { nonEmptyText, readAs, readableTimeText } from '#shared/relayedValues.ts';
import { listOf, type Read } from '#shared/serverClient/serverRecords.ts';
import type { ReplyMemory } from './reply/tradeReplySteps.ts';

const OPEN_SENDINGS_STORAGE_NAME = 'selvio.platformMessages.openSendings';
const DRAFTS_STORAGE_NAME = 'selvio.platformMessages.drafts';
const PARTNERS_STORAGE_NAME = 'selvio.platformMessages.partnerIds';
const KEPT_PARTNER_LIMIT = 500;

/** All windows of a seller on this PC share it, so nothing is held here. */
export function createLocalReplyMemory(storage: TextStorage = sellerStorage): ReplyMemory {
  const read = <Value>(name: string, description: Read<Value>): Value | null =>
    readAs(description)(parsedJsonOf(storage.getItem(name)));
  const keep = (name: string, value: object): boolean => {
    try {
      storage.setItem(name, JSON.stringify(value));
      return true;
    } catch (failure) {
      console.warn('[platformMessagesScreen] 返事の記録を残せなかった', failure);
      return false;
    }
  };
  const readDrafts = () => read(DRAFTS_STORAGE_NAME, textByLine) ?? {};
  return {
    readOpenSendings: () => read(OPEN_SENDINGS_STORAGE_NAME, openSendings) ?? [],
    keepOpenSendings: (sendings) => keep(OPEN_SENDINGS_STORAGE_NAME, sendings),
    readDrafts,
    keepDraftOf: (lineIdentity, draft) => {
      const { [lineIdentity]: keptDraft = '', ...others } = readDrafts();
      if (draft === keptDraft) return;
      keep(DRAFTS_STORAGE_NAME, draft === '' ? others : { ...others, [lineIdentity]: draft });
    },
    keepPartnerOf: (lineIdentity, partnerId) => {
      const { [lineIdentity]: lastId = partnerId, ...others } =
        read(PARTNERS_STORAGE_NAME, textByLine) ?? {};
      const partners = [...Object.entries(others), [lineIdentity, partnerId]];
      keep(PARTNERS_STORAGE_NAME, Object.fromEntries(partners.slice(-KEPT_PARTNER_LIMIT)));
      return lastId === partnerId;
    },
  };
}

const openSendings = listOf(
  z.object({
    lineIdentity: nonEmptyText,
    messageBody: nonEmptyText,
    sendingId: nonEmptyText,
    firstRequestedAt: readableTimeText,
  }),
);

const textByLine = z.record(z.string(), nonEmptyText);
