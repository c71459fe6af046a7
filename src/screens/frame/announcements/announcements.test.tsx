import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  type Announcement,
  AnnouncementKind,
  AnnouncementSource,
} from '#screens/catalogue/notices/announcement.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { AnnouncementReadMarking } from './announcementReadMarking.ts';
import { FrameAnnouncementBanner } from './FrameAnnouncementBanner.tsx';

const NO_PAGE = { title: '', body: '', imageUrl: '', linkLabel: '', linkUrl: '' };
const FEATURE: Announcement = {
  announcementId: '7',
  kind: AnnouncementKind.FEATURE,
  title: '一括の複製',
  priority: 10,
  pages: [
    { ...NO_PAGE, body: '一度に複製できます。' },
    { ...NO_PAGE, linkLabel: '使ってみる', linkUrl: ' /screens/products ' },
  ],
  schedule: null,
};
const MAINTENANCE: Announcement = {
  ...FEATURE,
  announcementId: '8',
  kind: AnnouncementKind.MAINTENANCE,
  title: '夜間の停止',
  priority: 5,
  pages: [{ ...NO_PAGE, linkLabel: '危ないリンク', linkUrl: '//example.com' }],
};

test('a press opens one announcement after the other, and each closed one is read', async () => {
  const markAnnouncementAsRead = vi.fn(async (_announcementId: string) => ({
    kind: ServerAnswerKind.DONE as const,
    doneBody: undefined,
  }));
  const sendMaintenanceAnnounced = vi.fn();
  draw(
    <FrameAnnouncementBanner
      ports={{
        readAnnouncements: async () => ({
          source: AnnouncementSource.SERVER,
          announcements: [MAINTENANCE, FEATURE],
        }),
        markAnnouncementAsRead,
        readMarking: new AnnouncementReadMarking(),
        maintenanceAnnouncementSending: { sendMaintenanceAnnounced },
        appVersion: null,
        clock: { now: () => new Date() },
      }}
    />,
  );
  const band = page.getByRole('region', { name: '運営のお知らせ' });
  await expect.element(band).toMatchTextContent(/新機能\s一括の複製/);
  await band.getByRole('button', { name: /ほか 1 件$/ }).click();
  expect(sendMaintenanceAnnounced.mock.calls).toEqual([[true]]);
  const first = page.getByRole('dialog', { name: '一括の複製' });
  await expect.element(first.getByText('1 / 2')).toBeVisible();
  await first.getByRole('button', { name: '次へ' }).click();
  await first.getByRole('link', { name: '使ってみる' }).click();

  const second = page.getByRole('dialog', { name: '夜間の停止' });
  await expect.element(second).toBeVisible();
  await expect.element(second.getByRole('link')).not.toBeInTheDocument();
  await second.getByText('閉じる').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(markAnnouncementAsRead.mock.calls).toEqual([['7'], ['8']]);
});
