import { expect, test } from 'vitest';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  ScreenPlatformCallScene,
  screenPlatformCallFailureOf,
} from './screenPlatformCallFailure.ts';

const failureOf = (platformErrorCode: string | null, platformMessage: string | null) =>
  screenPlatformCallFailureOf(
    { scene: ScreenPlatformCallScene.MARKET_RESEARCH, platformCode: 'MERCARI' },
    {
      meaning: PlatformResponseMeaning.UNKNOWN,
      errorNumber: 'E-PLATFORM-001',
      platformErrorCode,
      platformMessage,
    },
  );

test('the marketplace’s words are cut between characters, and sent only when there are any', () => {
  expect(failureOf(null, null)).toBeNull();
  const message = `${'あ'.repeat(1999)}𠮷`;
  expect(failureOf('C1', `${message}野`)).toMatchObject({
    platformErrorCode: 'C1',
    platformMessage: message,
  });
});
