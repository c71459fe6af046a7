import { expect, test } from 'vitest';
import { choiceIndexAfterKeystrokeOf } from './choiceKeystrokePolicy.ts';
import { choiceNameSentByPress, chosenOfferOf } from './choiceLinePolicy.ts';
import { shownChoicePickerValueOf } from './choicePickerPolicy.ts';
import { decideNewChoiceName } from './newChoiceNamePolicy.ts';
import {
  settingValueToChooseOf,
  shownChoiceValueOfSettingChoiceField,
} from './settingChoiceField.ts';
import { SettingValueTextPartTone } from './settingValueText.ts';

test('an unavailable offer is neither sent nor shown as chosen', () => {
  const offer = { choiceName: 'restore', label: '戻す', unavailableReason: '' };
  const unavailableOffer = { choiceName: 'keep', label: '戻さない', unavailableReason: '終了済み' };
  const offers = [offer, unavailableOffer];
  expect(choiceNameSentByPress(offer, false)).toBe('restore');
  expect(choiceNameSentByPress(offer, true)).toBeNull();
  expect(choiceNameSentByPress(unavailableOffer, false)).toBeNull();
  expect(['restore', 'keep', 'gone'].map((name) => chosenOfferOf(offers, name))).toEqual([
    offer,
    null,
    null,
  ]);
});

const { PLAIN, CHOSEN, ORIGIN_NOTE } = SettingValueTextPartTone;

test.each([
  [{ chosenText: null }, ['未設定', PLAIN], true, true],
  [{ chosenText: null, defaultValueParts: [] }, ['未設定', PLAIN], true, true],
  [
    { chosenText: null, defaultValueParts: [{ text: '既定', tone: ORIGIN_NOTE }] },
    ['既定', ORIGIN_NOTE],
    true,
    false,
  ],
  [{ chosenText: '' }, ['', CHOSEN], true, false],
  [{ chosenText: '靴', isChosenUnlisted: true }, ['靴', PLAIN], false, false],
])('a closed picker with %j', (value, [text, tone], isInChoices, isUnset) => {
  expect(
    shownChoicePickerValueOf({ isChosenUnlisted: false, unsetText: '未設定', ...value }),
  ).toEqual({ parts: [{ text, tone }], isInChoices, isUnset });
});

test('setting values are compared as texts and saved in their own type', () => {
  const field = { selectedValue: 100, choices: [choiceOf(10), choiceOf(100)] };
  expect(['10', '100', '1'].map((value) => settingValueToChooseOf(field, value))).toEqual([
    10,
    null,
    null,
  ]);
  expect(shownChoiceValueOfSettingChoiceField(field, '単位').parts).toEqual([
    { text: '100 円', tone: CHOSEN },
  ]);
  expect(shownChoiceValueOfSettingChoiceField({ ...field, selectedValue: 5 }, '単位')).toEqual({
    parts: [{ text: '不明な単位（ID 5）', tone: PLAIN }],
    isInChoices: false,
    isUnset: false,
  });
});

test.each([
  ['　', 10, { kind: 'NAME_EMPTY' }],
  [' 𠮷234567890　', 10, { kind: 'REGISTRABLE', name: '𠮷234567890' }],
  [
    '12345678901',
    10,
    { kind: 'NAME_TOO_LONG', messageValues: { enteredLength: 11, maxLength: 10 } },
  ],
  ['12345678901', null, { kind: 'REGISTRABLE', name: '12345678901' }],
])('the new name 「%s」 with the limit %s', (enteredText, maxLength, decision) => {
  expect(decideNewChoiceName(enteredText, maxLength)).toMatchObject(decision);
});

test.each([
  ['ArrowDown', 3, 0],
  ['ArrowRight', 1, 2],
  ['ArrowUp', 0, 3],
  ['ArrowLeft', 2, 1],
  ['Home', 2, 0],
  ['End', 0, 3],
  ['Enter', 0, null],
])('%s on choice %i of four goes to %s', (key, index, nextIndex) => {
  expect(choiceIndexAfterKeystrokeOf(key, index, 4)).toBe(nextIndex);
});

function choiceOf(settingValue: number) {
  return { settingValue, label: `${settingValue} 円` };
}
