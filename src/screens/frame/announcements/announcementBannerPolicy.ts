import {
  type Announcement,
  AnnouncementKind,
  type AnnouncementSchedule,
} from '#screens/catalogue/notices/announcement.ts';

export const ANNOUNCEMENT_READING_INTERVAL_MILLISECONDS = 300_000;

/** When, and for which version, announcements are asked for. */
export type AnnouncementMoment = { readonly now: Date; readonly appVersion: string | null };

export type AnnouncementBannerView = {
  readonly topAnnouncement: Announcement;
  readonly otherAnnouncementCount: number;
  readonly announcementsInBannerOrder: readonly Announcement[];
};

/** Null when nothing is in force. */
export function announcementBannerViewOf(
  announcements: readonly Announcement[],
  moment: AnnouncementMoment,
): AnnouncementBannerView | null {
  const announcementsInBannerOrder = announcements
    .filter(({ schedule }) => isInForce(schedule, moment))
    .toSorted((one, other) => other.priority - one.priority);
  const [topAnnouncement, ...others] = announcementsInBannerOrder;
  return topAnnouncement
    ? { topAnnouncement, otherAnnouncementCount: others.length, announcementsInBannerOrder }
    : null;
}

export function isMaintenanceAnnouncedAt(
  announcements: readonly Announcement[],
  moment: AnnouncementMoment,
): boolean {
  return announcements.some(
    ({ kind, schedule }) => kind === AnnouncementKind.MAINTENANCE && isInForce(schedule, moment),
  );
}

function isInForce(schedule: AnnouncementSchedule | null, moment: AnnouncementMoment): boolean {
  if (!schedule) return true;
  const { startsAt, endsAt } = schedule;
  const hasStarted = startsAt === null || startsAt <= moment.now;
  const hasEnded = endsAt !== null && endsAt <= moment.now;
  return hasStarted && !hasEnded && isForVersion(schedule, moment.appVersion);
}

function isForVersion(
  { minimumAppVersion, maximumAppVersion }: AnnouncementSchedule,
  appVersion: string | null,
): boolean {
  const isAtLeast = (text: string | null, lowerBound: string | null) => {
    const order = versionOrderOf(text, lowerBound);
    return order !== null && order >= 0;
  };
  return (
    (minimumAppVersion === '' || isAtLeast(appVersion, minimumAppVersion)) &&
    (maximumAppVersion === '' || isAtLeast(maximumAppVersion, appVersion))
  );
}

/** Below zero when the first one is older; null when one of them is no version. */
function versionOrderOf(one: string | null, other: string | null): number | null {
  const [oneNumbers, otherNumbers] = [versionNumbersOf(one), versionNumbersOf(other)];
  if (!oneNumbers || !otherNumbers) return null;
  const differences = oneNumbers.map((number, place) => number - (otherNumbers[place] ?? 0));
  return differences.find((difference) => difference !== 0) ?? 0;
}

/** "1.4.2-beta" is 1, 4, 2. */
function versionNumbersOf(text: string | null): readonly number[] | null {
  const found = /^\s*(\d+)(?:\.(\d+))?(?:\.(\d+))?/.exec(text ?? '');
  return found?.slice(1).map((digits) => Number(digits ?? 0)) ?? null;
}
