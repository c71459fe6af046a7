import { expect, test, vi } from 'vitest';
import { type Announcement, AnnouncementKind } from '#screens/catalogue/notices/announcement.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { announcementBannerViewOf, isMaintenanceAnnouncedAt } from './announcementBannerPolicy.ts';
import { AnnouncementReadMarking } from './announcementReadMarking.ts';

const NOW = new Date('2026-05-01T10:00:00Z');
const LATER = new Date('2026-05-01T10:00:01Z');
const ALWAYS = { startsAt: null, endsAt: null, minimumAppVersion: '', maximumAppVersion: '' };

function announcementWith(change: Partial<Announcement>): Announcement {
  return {
    announcementId: '1',
    kind: AnnouncementKind.MAINTENANCE,
    title: 'メンテナンスのお知らせ',
    priority: 5,
    pages: [{ title: '', body: '', imageUrl: '', linkLabel: '', linkUrl: '' }],
    schedule: null,
    ...change,
  };
}

test.each([
  [{ startsAt: NOW }, '1.4.0', true],
  [{ startsAt: LATER }, '1.4.0', false],
  [{ endsAt: LATER }, '1.4.0', true],
  [{ endsAt: NOW }, '1.4.0', false],
  [{ minimumAppVersion: '1.4', maximumAppVersion: '1.4.9' }, '1.4.0', true],
  [{ minimumAppVersion: '1.4', maximumAppVersion: '1.4.9' }, '1.5.0', false],
  [{ minimumAppVersion: '1.9' }, '1.10.0-beta', true],
  [{ maximumAppVersion: '9' }, null, false],
  [{}, null, true],
])('an announcement with %o is in force for version %s: %s', (schedule, appVersion, isInForce) => {
  const announcements = [announcementWith({ schedule: { ...ALWAYS, ...schedule } })];
  expect(isMaintenanceAnnouncedAt(announcements, { now: NOW, appVersion })).toBe(isInForce);
});

test('the band names the most important announcement, and counts the others', () => {
  const announcements = [announcementWith({}), announcementWith({ priority: 10, title: '先' })];
  expect(announcementBannerViewOf(announcements, { now: NOW, appVersion: null })).toMatchObject({
    topAnnouncement: { title: '先' },
    otherAnnouncementCount: 1,
  });
});

test('a closed announcement is told to the server until it has taken or refused it', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const marking = new AnnouncementReadMarking();
  const sent: string[] = [];
  const answerWith = (kind: ServerAnswerKind) => async (id: string) => {
    sent.push(id);
    return { kind } as never; // what else an answer has is not read
  };
  marking.close('1', answerWith(ServerAnswerKind.NOT_REACHED));
  marking.sendWaiting(answerWith(ServerAnswerKind.DONE));
  expect(sent).toEqual(['1']);
  await vi.waitUntil(() => {
    marking.sendWaiting(answerWith(ServerAnswerKind.REFUSED));
    return sent.length === 2;
  });
  await new Promise(setImmediate);
  marking.sendWaiting(answerWith(ServerAnswerKind.DONE));
  expect(sent).toEqual(['1', '1']);
});
