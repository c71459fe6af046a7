import { expect, test, vi } from 'vitest';
import {
  createUpdateRequiredStore,
  updateRequiredReportingOf,
  updateRequirementOf,
} from './updateRequiredStore.ts';

test('keeps the first answer, takes what it lacked from later ones, and tells changes only', () => {
  let now = 1;
  const store = createUpdateRequiredStore(() => now++);
  const listener = vi.fn();
  const halt = vi.fn();
  store.subscribe(listener);
  updateRequirementOf(store).onUpdateRequired(halt);
  const { reportUpdateRequired } = updateRequiredReportingOf(store);

  reportUpdateRequired(null);
  reportUpdateRequired({ min_version: '2.0.0', download_url: 'http://example.com/' });
  reportUpdateRequired({ min_version: '3.0.0', download_url: '' });
  expect(store.getSnapshot()).toEqual({
    required: true,
    minVersion: '2.0.0',
    downloadUrl: null,
    since: 1,
  });
  expect(listener).toHaveBeenCalledTimes(2);
  expect(halt).toHaveBeenCalledOnce();
  const haltLate = vi.fn();
  updateRequirementOf(store).onUpdateRequired(haltLate);
  expect(haltLate).toHaveBeenCalledOnce();
});
