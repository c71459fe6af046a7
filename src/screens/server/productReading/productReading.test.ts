import { expect, test } from 'vitest';
import { needsSetting } from '#screens/catalogue/product/needsSettingReasons.ts';
import { attention } from '#screens/catalogue/product/productDetail.ts';
import { ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import type { ContractMismatches } from '../screenServerPort.ts';
import { logUnknownAttentionKinds } from './attentionReading.ts';
import { listingSwitchOf } from './listingSwitchAndPageReading.ts';
import { logUnknownNeedsSettings } from './needsSettingReading.ts';
import { detailedAllocationOf } from './variationReading.ts';

const reading = new ServerBodyReading('read_product_detail', 200);

/** Numbers and texts of what was logged. */
function loggedBy(log: (mismatches: ContractMismatches) => void) {
  const logged: unknown[] = [];
  log({
    logContractMismatch: ({ errorNumber, messageValues }) =>
      logged.push([errorNumber, messageValues.serverKindText ?? messageValues.serverText]),
  });
  return logged;
}

test('what this version does not know of the attentions is kept as null, and logged once', () => {
  const failed = {
    kind: 'LISTING_FAILED',
    subject_id: 1,
    subject_kind: 'LISTING_TASK',
    platform_account_id: null,
    warning_content_hash: null,
    is_failure_retryable: true,
  };
  const unknown = { ...failed, kind: 'NEW_KIND', subject_kind: 'NEW_SUBJECT' };
  const question = { question: 'NEW_QUESTION', sold_variation: 'malformed' };
  const asked = { ...failed, cancellation_question: question };
  const attentions = reading.read(listOf(attention), [unknown, asked, unknown]);
  expect(attentions).toMatchObject([
    { kind: null, serverKindText: 'NEW_KIND', subjectKind: null, contentIssueWarning: undefined },
    { kind: 'LISTING_FAILED', subjectKind: 'LISTING_TASK', cancellationQuestion: undefined },
    { kind: null },
  ]);
  expect(
    loggedBy((mismatches) =>
      logUnknownAttentionKinds('read_product_detail', attentions, mismatches),
    ),
  ).toEqual([['E-SERVERPORT-801', 'NEW_KIND']]);
});

test('a reason that this version does not know leaves the known ones readable', () => {
  const setting = {
    kind: 'PAGE_CONTENT_NOT_SENDABLE',
    reasons: ['NEW_REASON', 'DESCRIPTION_EMPTY'],
    subject_kind: 'LISTING_PAGE',
    subject_id: 1,
  };
  const settings = reading.read(listOf(needsSetting), [setting, { ...setting, kind: 'NEW_KIND' }]);
  expect(settings[0]).toMatchObject({
    kind: 'PAGE_CONTENT_NOT_SENDABLE',
    reasons: [null, 'DESCRIPTION_EMPTY'],
  });
  expect(
    loggedBy((mismatches) => logUnknownNeedsSettings('read_product_detail', settings, mismatches)),
  ).toEqual([
    ['E-SERVERPORT-802', 'NEW_REASON'],
    ['E-SERVERPORT-802', 'NEW_KIND'],
  ]);
});

test('stock is given out in the order of the positions, however the server lists them', () => {
  const entryAt = (position: number) => ({
    priority_position: position,
    listing_switch_id: position * 10,
    entered_quantity: 1,
  });
  const view = { is_detailed_allocation_enabled: true, priority_order: [3, 1, 2].map(entryAt) };
  const { priorityOrder } = detailedAllocationOf(view, reading);
  expect(priorityOrder.map(({ listingSwitchId }) => listingSwitchId)).toEqual([10, 20, 30]);
});

test('what the server does not know of a listing switch is null, what it leaves out undefined', () => {
  const listingSwitch = { listing_switch_id: 1, variation_id: 2, is_on: true, listing_task: null };
  const view = { is_listing_candidate: null, is_awaiting_stock: true, is_never_listed: true };
  expect(listingSwitchOf(listingSwitch, view, reading)).toMatchObject({
    switchListingState: null,
    isTitleShortened: undefined,
    listingTaskDisplay: undefined,
  });
  const shortened = { ...view, is_title_shortened: null, title_to_send: 'コート' };
  expect(listingSwitchOf(listingSwitch, shortened, reading)).toMatchObject({
    titleToSend: 'コート',
    isTitleShortened: null,
  });
});
