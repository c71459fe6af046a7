import { CheckIcon, CircleCheckIcon, TriangleAlertIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  PlatformMarkCorner,
  PlatformMarkFrame,
  PlatformMarkPictureTone,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { PlatformMark } from '#screens/kit/platforms/PlatformMark.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';

type SubjectPlatform = { readonly platformCode: string; readonly platformName: string };

type AnswerSheetInputs = {
  readonly isOpen: boolean;
  readonly title: string;
  readonly onClose: () => void;
  /** What the answer is about. */
  readonly subject?: { readonly name: string; readonly detail?: string | null } | null;
  readonly subjectPhotoUrl?: string | null;
  /** Its mark stands in for the photo. */
  readonly subjectPlatform?: SubjectPlatform | null;
  readonly stepText?: string | null;
  readonly children: ReactNode;
};

/** For the paragraph that leads into an answer. */
export const ANSWER_SHEET_LEAD_CLASS = 'text-sm leading-6 text-ink-soft';
export const ANSWER_SHEET_SMALL_LEAD_CLASS = 'text-xs leading-5 text-ink-faint';

/** A window in which the seller gives one answer about one subject. */
export function AnswerSheet({
  isOpen,
  title,
  onClose,
  subject,
  subjectPhotoUrl,
  subjectPlatform,
  stepText,
  children,
}: AnswerSheetInputs) {
  return (
    <ScreenWindow
      isOpen={isOpen}
      onOpenChange={(opens) => {
        if (!opens) onClose();
      }}
      title={title}
      titleAside={stepText && <span data-answer-sheet-step="">{stepText}</span>}
      showsCloseMark
      centerWindowClassName="max-w-[32rem]"
    >
      <div data-answer-sheet="" className="flex flex-col gap-4 [&>[data-window-action-row]]:mt-1">
        {subject && (
          <div
            data-answer-sheet-subject=""
            className="flex items-center gap-3 border-b border-line pb-4"
          >
            <SubjectPicture photoUrl={subjectPhotoUrl} platform={subjectPlatform} />
            <div className="min-w-0">
              <p className="line-clamp-2 text-sm leading-5 font-medium wrap-anywhere">
                {subject.name}
              </p>
              {subject.detail && (
                <p className="mt-0.5 text-xs text-ink-faint tabular-nums">{subject.detail}</p>
              )}
            </div>
          </div>
        )}
        {children}
      </div>
    </ScreenWindow>
  );
}

export function AnswerSheetSection({
  heading,
  children,
}: {
  readonly heading: string;
  readonly children: ReactNode;
}) {
  return (
    <section className="flex flex-col gap-2">
      <h3 className="text-xs font-semibold">{heading}</h3>
      {children}
    </section>
  );
}

/** What the seller must heed before answering. */
export function AnswerSheetCallout({ text }: { readonly text: string }) {
  return (
    <p
      data-answer-sheet-callout=""
      className="flex gap-2 rounded-lg border border-warning-line bg-warning-ground px-3 py-2.5 text-sm leading-6 text-warning"
    >
      <TriangleAlertIcon aria-hidden="true" className="mt-1 size-4 shrink-0" />
      <span className="min-w-0 whitespace-pre-line">{text}</span>
    </p>
  );
}

/** What came of the answer, the headline first. */
export function AnswerSheetDoneTexts({ texts }: { readonly texts: readonly string[] }) {
  if (texts.length === 0) return null;
  return (
    <div
      role="status"
      data-answer-sheet-done=""
      className="flex flex-col items-center gap-2 py-4 text-center"
    >
      <span
        aria-hidden="true"
        data-answer-sheet-done-mark=""
        className="mb-1 flex size-10 items-center justify-center rounded-full bg-success-ground text-success"
      >
        <CheckIcon className="size-5" />
      </span>
      {texts.map((text, position) => (
        <p
          // biome-ignore lint/suspicious/noArrayIndexKey: the same text may stand twice
          key={position}
          className={position === 0 ? 'text-base font-semibold' : 'text-sm leading-6 text-ink-soft'}
        >
          {text}
        </p>
      ))}
    </div>
  );
}

/** An answer that is already given. */
export function AnswerSheetRecordedLine({ text }: { readonly text: string }) {
  return (
    <p role="status" data-answer-sheet-recorded="" className="flex gap-2 text-sm leading-6">
      <CircleCheckIcon aria-hidden="true" className="mt-1 size-4 shrink-0 text-success" />
      {text}
    </p>
  );
}

export function AnswerSheetPlatformTile({ platform }: { readonly platform: SubjectPlatform }) {
  return (
    <span
      aria-hidden="true"
      className="flex size-12 shrink-0 items-center justify-center rounded-lg bg-fill"
    >
      <PlatformMark
        platform={platform}
        look={{
          frame: PlatformMarkFrame.SOLID,
          corner: PlatformMarkCorner.NONE,
          pictureTone: PlatformMarkPictureTone.COLORED,
        }}
        stateText={platform.platformName}
      />
    </span>
  );
}

function SubjectPicture({
  photoUrl,
  platform,
}: {
  readonly photoUrl?: string | null;
  readonly platform?: SubjectPlatform | null;
}) {
  if (photoUrl) {
    return (
      <img
        src={photoUrl}
        alt=""
        data-answer-sheet-subject-picture="photo"
        className="size-12 shrink-0 rounded-lg bg-fill object-cover"
      />
    );
  }
  return (
    platform && (
      <span data-answer-sheet-subject-picture="platform">
        <AnswerSheetPlatformTile platform={platform} />
      </span>
    )
  );
}
