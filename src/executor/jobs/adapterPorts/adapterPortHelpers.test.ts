import { expect, test } from 'vitest';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { ImageToSend } from '../shared/listingTaskRecords.ts';
import { ReconcileListKind } from '../shared/reconcileRecords.ts';
import {
  declaredReconcileListKindsOf,
  draftSearchPortOf,
  reconcileListPageReadingOf,
  sendImagesInOrder,
} from './adapterPortHelpers.ts';
import type { ReconcileReadingPort } from './reconcilePorts.ts';

const triage: PlatformTriage = {
  meaning: PlatformResponseMeaning.CONTENT_REJECTED,
  errorNumber: 'E-PLATFORM-001',
  platformErrorCode: null,
  platformMessage: null,
};

test('after a refused image no further one is sent', async () => {
  const images = ['a', 'refused', 'c'].map(
    (fileName, displayOrder): ImageToSend => ({
      fileBytes: new Uint8Array(),
      contentType: 'image/jpeg',
      fileName,
      displayOrder,
    }),
  );
  const sentNames: string[] = [];
  const imageSending = {
    sendImage: async ({ displayOrder, fileName }: ImageToSend) => {
      sentNames.push(fileName);
      return fileName === 'refused'
        ? ({ isSucceeded: false, triage } as const)
        : ({
            isSucceeded: true,
            succeededValue: { imageReferenceOnPlatform: fileName, displayOrder },
          } as const);
    },
  };
  expect(await sendImagesInOrder(imageSending, images)).toEqual({ isSucceeded: false, triage });
  expect(sentNames).toEqual(['a', 'refused']);
});

test('a list that the marketplace lacks is not asked for', () => {
  const failed = async () => ({ isSucceeded: false, triage }) as const;
  const reading: ReconcileReadingPort = {
    listPageReadings: { SELLING: null, DRAFTS: null },
    closedListCleanup: { readClosedUnsoldListPage: failed, deleteFromClosedList: async () => {} },
    watchedTradeReading: null,
    lookUpPage: failed,
  };
  expect(declaredReconcileListKindsOf(reading)).toEqual(['CLOSED_UNSOLD']);
  expect(reconcileListPageReadingOf(reading, ReconcileListKind.SELLING)).toBeNull();
  expect(() => reconcileListPageReadingOf(reading, ReconcileListKind.CLOSED_UNSOLD)).toThrow(
    'E-RECONCILE-501',
  );
  expect(() => draftSearchPortOf(reading)).toThrow('E-RECONCILE-501');
});
