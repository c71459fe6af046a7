import { expect, test } from 'vitest';
import { changedSettingFieldsOf, overlaidSettings } from './settingRecords.ts';

type Settings = { readonly payer: string; readonly greeting: string | null };
const saved: Settings = { payer: 'SELLER', greeting: 'はじめまして' };
// A form can hand over a field without a value although its type has none.
const withoutPayer = { payer: undefined, greeting: null } as unknown as Partial<Settings>;

test('null is a value of an edit, and a field without a value changes nothing', () => {
  expect(changedSettingFieldsOf(saved, withoutPayer)).toStrictEqual({ greeting: null });
  expect(changedSettingFieldsOf(saved, { ...saved })).toStrictEqual({});
  expect(overlaidSettings(saved, withoutPayer)).toStrictEqual({ payer: 'SELLER', greeting: null });
});
