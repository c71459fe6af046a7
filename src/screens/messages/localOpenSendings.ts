import * as z from 'zod/mini';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { nonEmptyText, readAs, readableTimeText } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import type { OpenSendingsMemory } from './reply/tradeReplySteps.ts';

const OPEN_SENDINGS_STORAGE_NAME = 'selvio.platformMessages.openSendings';

/** All windows of a seller on this PC share it, so nothing is held here. */
export function createLocalOpenSendings(storage: TextStorage = sellerStorage): OpenSendingsMemory {
  return {
    readOpenSendings: () => {
      try {
        return (
          openSendingsOf(JSON.parse(storage.getItem(OPEN_SENDINGS_STORAGE_NAME) ?? 'null')) ?? []
        );
      } catch {
        return [];
      }
    },
    keepOpenSendings: (openSendings) => {
      try {
        storage.setItem(OPEN_SENDINGS_STORAGE_NAME, JSON.stringify(openSendings));
        return true;
      } catch (failure) {
        console.warn('[platformMessagesScreen] 送信の記録を残せなかった', failure);
        return false;
      }
    },
  };
}

const openSendingsOf = readAs(
  listOf(
    z.object({
      lineIdentity: nonEmptyText,
      messageBody: nonEmptyText,
      sendingId: nonEmptyText,
      firstRequestedAt: readableTimeText,
    }),
  ),
);
