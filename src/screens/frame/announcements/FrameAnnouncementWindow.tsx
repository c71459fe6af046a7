import { useState } from 'react';
import {
  ANNOUNCEMENT_KIND_LABEL,
  type Announcement,
  AnnouncementLinkKind,
  type announcementLinkOf,
  announcementPageViewOf,
} from '#screens/catalogue/notices/announcement.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  WINDOW_CLOSE_LABEL,
  WindowInitialFocus,
  windowPrimaryButtonClass,
  windowSecondaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';

type FrameAnnouncementWindowInputs = {
  readonly announcement: Announcement;
  readonly onClose: () => void;
};

export function FrameAnnouncementWindow({ announcement, onClose }: FrameAnnouncementWindowInputs) {
  const [pageIndex, setPageIndex] = useState(0);
  const { page, pageNumberText, hasPreviousPage, hasNextPage, link } = announcementPageViewOf(
    announcement,
    pageIndex,
  );
  return (
    <OperationWindow
      isOpen
      onClose={onClose}
      title={announcement.title}
      initialFocus={WindowInitialFocus.TITLE}
    >
      <div className="flex flex-col items-start gap-3 text-sm leading-6">
        <span className="rounded-sm bg-fill px-1.5 py-0.5 text-xs font-medium text-ink-soft">
          {ANNOUNCEMENT_KIND_LABEL[announcement.kind]}
        </span>
        {page.imageUrl !== '' && (
          <img src={page.imageUrl} alt="" className="max-h-80 max-w-full self-center rounded-lg" />
        )}
        {page.title !== '' && <h3 className="font-semibold">{page.title}</h3>}
        {page.body !== '' && <p className="whitespace-pre-line wrap-anywhere">{page.body}</p>}
        {link && <AnnouncementLink {...link} onFollow={onClose} />}
      </div>
      <WindowActionRow aside={pageNumberText}>
        {hasPreviousPage && (
          <button
            type="button"
            className={windowSecondaryButtonClass}
            onClick={() => setPageIndex(pageIndex - 1)}
          >
            戻る
          </button>
        )}
        <button
          type="button"
          className={hasNextPage ? windowPrimaryButtonClass : windowSecondaryButtonClass}
          onClick={hasNextPage ? () => setPageIndex(pageIndex + 1) : onClose}
        >
          {hasNextPage ? '次へ' : WINDOW_CLOSE_LABEL}
        </button>
      </WindowActionRow>
    </OperationWindow>
  );
}

function AnnouncementLink({
  linkKind,
  label,
  destination,
  onFollow,
}: NonNullable<ReturnType<typeof announcementLinkOf>> & { readonly onFollow: () => void }) {
  const className = `${buttonSecondaryClass} ${buttonSizeClass.medium}`;
  switch (linkKind) {
    case AnnouncementLinkKind.IN_APP_SCREEN:
      return (
        <LinkConfirmingLeaving to={destination} className={className} onClick={onFollow}>
          {label}
        </LinkConfirmingLeaving>
      );
    case AnnouncementLinkKind.EXTERNAL_BROWSER:
      return (
        <a href={destination} target="_blank" rel="noopener noreferrer" className={className}>
          {label}
        </a>
      );
  }
}
