import { z } from 'zod';
import { newId, type ServerState, sellerPart } from '../sellerState.ts';

const announcementRecord = z.object({
  id: z.int(),
  kind: z.enum(['maintenance', 'feature', 'tutorial', 'info']),
  title: z.string(),
  priority: z.int().default(0),
  pages: z
    .array(
      z.object({
        title: z.string(),
        body: z.string(),
        imageUrl: z.string().default(''),
        linkLabel: z.string().default(''),
        linkUrl: z.string().default(''),
      }),
    )
    .min(1),
  /** Null: at once, and for ever. */
  startsAt: z.iso.datetime().nullable().default(null),
  endsAt: z.iso.datetime().nullable().default(null),
});

export type Announcement = z.infer<typeof announcementRecord>;

const announcementList = z.array(announcementRecord).default([]);

/** To all sellers. */
export function announcementsOf({ masters }: ServerState): readonly Announcement[] {
  return announcementList.parse(masters.announcements);
}

export function announce(
  state: ServerState,
  announcement: Omit<z.input<typeof announcementRecord>, 'id'>,
): Announcement {
  const added = announcementRecord.parse({ ...announcement, id: newId(state) });
  state.masters.announcements = [...announcementsOf(state), added];
  return added;
}

export const announcementReadsOf = sellerPart(
  'announcementReads',
  z.object({ readIds: z.array(z.int()).default([]) }),
);

export function isInForce({ endsAt, startsAt }: Announcement, now: Date): boolean {
  return (
    (startsAt === null || new Date(startsAt) <= now) && (endsAt === null || new Date(endsAt) > now)
  );
}
