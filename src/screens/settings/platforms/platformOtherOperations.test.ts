import { expect, test } from 'vitest';
import {
  PlatformOtherOperationKind,
  platformOtherOperationsOf,
} from './platformOtherOperations.ts';

test('who gives a former main PC away is not sent to make it the main PC again', () => {
  const card = {
    platformCode: 'RAKUMA',
    platformName: 'ラクマ',
    isSelected: true,
    stateText: null,
    accountLines: [],
    loginStanding: null,
  };
  const logoutOn = (otherOperatingDeviceName: string | null) =>
    platformOtherOperationsOf(card, { canLogOut: true, otherOperatingDeviceName })[0];
  expect(logoutOn('新しい PC')).toMatchObject({
    kind: PlatformOtherOperationKind.LOG_OUT,
    isPressable: false,
    description: expect.stringContaining('切り替えずに、Selvio からログアウト'),
  });
  expect(logoutOn(null)).toMatchObject({ isPressable: true });
});
