import { expect, test, vi } from 'vitest';
import { FailureRetryOperationKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import { doneOf, refusalOf } from '#screens/notifications/sampleNotifications.ts';
import type { RetryScope } from './notificationDescription.ts';
import { retryScopesInTurn } from './notificationOperationOutcomes.ts';

const scopes = Object.values(FailureRetryOperationKind)
  .slice(0, 3)
  .map((operationKind) => ({ operationKind, errorNumbers: null }));
const retriedOf = (retriedCount: number) => doneOf({ retriedCount });

test('failures of several kinds are tried again in turn, up to the first refusal', async () => {
  const retry = vi.fn(async (_scope: RetryScope) => retriedOf(2));
  expect(await retryScopesInTurn(scopes, retry)).toMatchObject({ text: '6 件を再試行します。' });
  expect(await retryScopesInTurn([], retry)).toMatchObject({
    text: '再試行するものはありませんでした。',
    shouldReread: true,
  });

  const refusing = vi
    .fn<Parameters<typeof retryScopesInTurn>[1]>()
    .mockResolvedValueOnce(retriedOf(1))
    .mockResolvedValue(refusalOf('PLATFORM_ACCOUNT_RELEASED'));
  expect(await retryScopesInTurn(scopes, refusing)).toMatchObject({
    notice: { text: 'このフリマのアカウントは解除されています。' },
    shouldReread: true,
  });
  expect(refusing).toHaveBeenCalledTimes(2);
});
