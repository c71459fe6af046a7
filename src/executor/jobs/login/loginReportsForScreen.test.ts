import { expect, test } from 'vitest';
import { receivedPlatformLoginReportForScreenOf } from './loginReportsForScreen.ts';

const status = { platformCode: 'RAKUMA', loginStatus: 'LOGGED_OUT' };
const outcome = {
  platformCode: 'RAKUMA',
  loggedInAccount: { externalAccountId: '7', displayName: '' },
  outcomeKind: 'ADDABLE',
  inUseDisplayName: 'あ'.repeat(128),
};

test.each([
  [
    { ...status, loginStatus: null, other: 1 },
    { platformCode: 'RAKUMA', loginStatus: null },
  ],
  [{ ...status, writingRefusalErrorNumber: 'E-PLATFORM-001' }, 'as it is'],
  [{ ...status, writingRefusalErrorNumber: 'E-PLATFORM-01' }, status],
  [{ ...status, loginStatus: 'GONE' }, null],
  [outcome, 'as it is'],
  [{ ...outcome, inUseDisplayName: 'あ'.repeat(129) }, null],
  [{ ...outcome, loggedInAccount: { externalAccountId: '', displayName: '' } }, null],
  [{ platformCode: 'RAKUMA' }, null],
  [null, null],
])('reads %o', (received, report) => {
  expect(receivedPlatformLoginReportForScreenOf(received)).toEqual(
    report === 'as it is' ? received : report,
  );
});
