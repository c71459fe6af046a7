import { expect, test } from 'vitest';
import { consentableWarningKindCodeOf, warningKindNameOf } from './listingWarnings.ts';

const errorWith = (link: unknown) => ({ message: JSON.stringify({ guide_links: [{ link }] }) });
const FOOD = errorWith('https://help.example.com/guide/articles/911/?from=app');

test.each([
  [[FOOD], '911'],
  [[{ message: 'not JSON' }, null, FOOD], '911'],
  [[errorWith('/guide/articles/892')], '892'],
  [[errorWith('/guide/articles/5'), FOOD], null],
  [[errorWith('/guide/articles/911/more')], null],
  [FOOD, null],
])('the errors %j are consentable as %s', (errors, code) => {
  expect(consentableWarningKindCodeOf('MERCARI', { errors })).toBe(code);
  expect(consentableWarningKindCodeOf('RAKUMA', { errors })).toBeNull();
});

test('only kinds that the seller may consent to have a name', () => {
  expect(warningKindNameOf('MERCARI', '911')).toBe('食品表示');
  expect(warningKindNameOf('MERCARI', 'toString')).toBeNull();
  expect(warningKindNameOf('MERCARI_SHOPS', '911')).toBeNull();
});
