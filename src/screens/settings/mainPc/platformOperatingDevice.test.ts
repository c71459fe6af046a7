import { expect, test } from 'vitest';
import { elapsedTextSinceContact } from '#screens/catalogue/fields/elapsedTextSinceContact.ts';
import {
  describePlatformOperatingDevice,
  otherOperatingDeviceNameOf,
} from './platformOperatingDevice.ts';

const now = new Date('2026-03-07T12:00:00Z');
const MINUTE = 60_000;

test.each([
  [-MINUTE, '1 分以内'],
  [MINUTE - 1, '1 分以内'],
  [MINUTE, '1 分前'],
  [60 * MINUTE - 1, '59 分前'],
  [24 * 60 * MINUTE - 1, '23 時間前'],
  [24 * 60 * MINUTE, '1 日前'],
])('%i ms ago reads %s', (elapsed, text) => {
  expect(elapsedTextSinceContact(new Date(now.getTime() - elapsed), now)).toBe(text);
});

const device = (deviceId: string, isStopped: boolean) => ({
  deviceId,
  deviceName: '店の PC',
  lastContactedAt: new Date('2026-03-07T11:50:00Z'),
  isStopped,
});

test.each([
  [null, 'まだ決まっていません', null, 'この PC をメイン PC にする', true],
  [device('this', false), 'この PC', '動いています', null, false],
  [device('this', true), 'この PC', '止まっています（最後の連絡: 10 分前）', null, true],
  [
    device('other', false),
    '店の PC',
    '動いています（最後の連絡: 10 分前）',
    'この PC をメイン PC にする',
    false,
  ],
])('the main PC, case %#', (main, deviceName, stateText, switchLabel, isSwitchPrimary) => {
  const facts = { platformOperatingDevice: main, thisDeviceId: 'this', now };
  expect(describePlatformOperatingDevice(facts)).toMatchObject({
    deviceName,
    stateText,
    switchLabel,
    isSwitchPrimary,
  });
});

test('only a known PC can be another one than the main PC', () => {
  expect(otherOperatingDeviceNameOf(device('other', false), 'this', now)).toBe('店の PC');
  expect(otherOperatingDeviceNameOf(device('this', false), 'this', now)).toBeNull();
  expect(otherOperatingDeviceNameOf(device('other', false), null, now)).toBeNull();
});
