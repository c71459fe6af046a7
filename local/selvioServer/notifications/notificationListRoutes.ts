import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { notificationView, viewOfNotification } from './notificationView.ts';
import { notificationsOf } from './notify.ts';
import { saleAttentionCountOf, sortedNotificationsOf } from './waitingNotifications.ts';

const SHOWN_SEEN = 50;
const MAX_MARKED = 100;

export const notificationListRoutes: readonly Route[] = [
  route(
    'GET api/notifications/',
    {
      query: { offset: z.coerce.number().int().min(0), limit: z.coerce.number().int().min(1) },
      answer: {
        notifications: z.array(notificationView),
        total_count: z.int(),
        sale_attention_count: z.int(),
      },
    },
    ({ now, query, seller, serverAddress }) => {
      const sorted = sortedNotificationsOf(seller, now);
      const { unread, waitingIds } = sorted;
      return {
        notifications: unread
          .slice(query.offset, query.offset + query.limit)
          .map((one) =>
            viewOfNotification({ seller, serverAddress }, one, waitingIds.has(one.notificationId)),
          ),
        total_count: unread.length,
        sale_attention_count: saleAttentionCountOf(seller, sorted),
      };
    },
  ),

  route(
    'GET api/notifications/seen/',
    { answer: { notifications: z.array(notificationView) } },
    ({ now, seller, serverAddress }) => ({
      notifications: sortedNotificationsOf(seller, now)
        .seen.slice(0, SHOWN_SEEN)
        .map((one) => viewOfNotification({ seller, serverAddress }, one, false)),
    }),
  ),

  route(
    'POST api/notifications/mark-read/',
    { body: { notification_ids: z.array(z.int()).max(MAX_MARKED) } },
    ({ body, seller }) => {
      const { notifications } = notificationsOf(seller);
      for (const one of notifications.filter(
        ({ isRead, notificationId }) => !isRead && body.notification_ids.includes(notificationId),
      )) {
        one.isRead = true;
      }
      return {};
    },
  ),
];
