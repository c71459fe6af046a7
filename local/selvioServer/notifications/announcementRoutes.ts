import { z } from 'zod';
import { openRoute, type Route, route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';
import {
  type Announcement,
  announcementReadsOf,
  announcementsOf,
  isInForce,
} from './announcements.ts';

const announcementView = z.strictObject({
  id: z.int(),
  kind: z.enum(['maintenance', 'feature', 'tutorial', 'info']),
  title: z.string(),
  priority: z.int(),
  pages: z.array(
    z.strictObject({
      title: z.string(),
      body: z.string(),
      image_url: z.string(),
      link_label: z.string(),
      link_url: z.string(),
    }),
  ),
});

export const announcementRoutes: readonly Route[] = [
  route(
    'GET api/announcements/',
    { answer: { announcements: z.array(announcementView) } },
    ({ now, seller, state }) => {
      const { readIds } = announcementReadsOf(seller);
      return {
        announcements: announcementsOf(state)
          .filter((one) => isInForce(one, now) && !readIds.includes(one.id))
          .map(viewOf),
      };
    },
  ),

  route(
    'POST api/announcement-reads/',
    { body: { announcement_id: z.int() } },
    ({ body, seller, state }) => {
      const id = body.announcement_id;
      if (!announcementsOf(state).some((one) => one.id === id)) {
        throw notAccepted(404, 'E-NOTICE-521');
      }
      const { readIds } = announcementReadsOf(seller);
      if (!readIds.includes(id)) readIds.push(id);
      return {};
    },
  ),

  // For clients that get no answer from the rest of the server. They pick what is in force by themselves.
  openRoute(
    'GET static/announcements/fallback.json',
    {
      query: { t: z.string().optional() },
      answer: {
        announcements: z.array(
          announcementView.extend({
            starts_at: z.iso.datetime().nullable(),
            ends_at: z.iso.datetime().nullable(),
            min_app_version: z.string(),
            max_app_version: z.string(),
          }),
        ),
      },
    },
    ({ state }) => ({
      announcements: announcementsOf(state).map((one) => ({
        ...viewOf(one),
        starts_at: one.startsAt,
        ends_at: one.endsAt,
        min_app_version: '',
        max_app_version: '',
      })),
    }),
  ),
];

function viewOf({ id, kind, pages, priority, title }: Announcement) {
  return {
    id,
    kind,
    title,
    priority,
    pages: pages.map(({ body, imageUrl, linkLabel, linkUrl, title: pageTitle }) => ({
      title: pageTitle,
      body,
      image_url: imageUrl,
      link_label: linkLabel,
      link_url: linkUrl,
    })),
  };
}
