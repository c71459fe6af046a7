import { expect, test } from 'vitest';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { readNewNotifications } from './newNotificationsReading.ts';

const notificationsDownFrom = (newestId: number, count: number, isInformational: boolean) =>
  Array.from({ length: count }, (_, place) => ({
    notificationId: newestId - place,
    isInformational,
  }));

test.each([
  { newestToldId: null, requestCount: 3 },
  { newestToldId: 390, requestCount: 3 },
  { newestToldId: 300, requestCount: 5 },
])('news is found behind all that waits, known up to $newestToldId', async (reading) => {
  const all = [...notificationsDownFrom(200, 120, false), ...notificationsDownFrom(400, 200, true)];
  let requestCount = 0;
  const answer = await readNewNotifications(
    {
      readNotifications: async ({ limit, offset }) => {
        requestCount += 1;
        return {
          kind: ServerAnswerKind.DONE,
          doneBody: {
            notifications: all.slice(offset, offset + limit),
            totalCount: all.length,
          },
        };
      },
    },
    reading.newestToldId,
  );
  expect(answer).toMatchObject({ kind: ServerAnswerKind.DONE });
  expect(requestCount).toBe(reading.requestCount);
});
