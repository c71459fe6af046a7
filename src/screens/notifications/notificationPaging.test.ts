import { expect, test } from 'vitest';
import {
  arrangeNotifications,
  notificationPageNavigationOf,
  planReadMarking,
  withNotificationsBeingRead,
} from './notificationPaging.ts';
import { sampleNotificationOf } from './sampleNotifications.ts';

const newsOf = (count: number, firstId = 1) =>
  Array.from({ length: count }, (_, index) => sampleNotificationOf(firstId + index));
const waiting = (id: number) => sampleNotificationOf(id, { isInformational: false });
const idsOf = (notifications: readonly { readonly notificationId: number }[]) =>
  notifications.map(({ notificationId }) => notificationId);

test('what waits for the seller comes first, each part from the newest on', () => {
  const { createdAt } = sampleNotificationOf(1);
  const sameMoment = sampleNotificationOf(5, { createdAt });
  const arranged = arrangeNotifications([...newsOf(2), waiting(9000), sameMoment]);
  expect(idsOf(arranged)).toEqual([9000, 5, 1, 2]);
});

test('only news is marked read, once and in batches', () => {
  const batches = planReadMarking([waiting(1), ...newsOf(251, 2)], new Set([2]));
  expect(batches.map(({ length }) => length)).toEqual([100, 100, 50]);
  expect(batches[0]?.[0]).toBe(3);
  expect(planReadMarking([waiting(1)], new Set())).toEqual([]);
});

test('the next page follows on what stays in the list', () => {
  const notifications = [waiting(1), waiting(2), ...newsOf(48, 3)];
  expect(notificationPageNavigationOf(0, { notifications, totalCount: 120 })).toEqual({
    firstPosition: 1,
    lastPosition: 50,
    previousOffset: null,
    nextOffset: 2,
  });
  expect(notificationPageNavigationOf(70, { notifications, totalCount: 120 })).toMatchObject({
    previousOffset: 20,
    nextOffset: null,
  });
});

test('news stays on its page until the seller has read it', () => {
  const opened = { notifications: [waiting(1), ...newsOf(49, 2)], totalCount: 70 };
  // By now the first one is settled, and the news on the page are marked read.
  const listed = { notifications: [...newsOf(20, 51), sampleNotificationOf(0)], totalCount: 21 };
  const { notifications, totalCount } = withNotificationsBeingRead(listed, opened);
  expect(idsOf(notifications)).toEqual([0, ...idsOf(newsOf(49, 2))]);
  expect(totalCount).toBe(70);
  expect(withNotificationsBeingRead(listed, null).notifications).toHaveLength(21);
});
