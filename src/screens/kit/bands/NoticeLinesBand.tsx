import { type MouseEvent, type ReactNode, useState } from 'react';
import {
  NoticeBandEdge,
  NoticeBandPressingKind,
  NoticeBandSizing,
  type NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { NoticeBand } from './NoticeBand.tsx';
import { noticeBandClassOf } from './noticeBandClasses.ts';

export type NoticeBandLine = {
  /** Unique in the band. */
  readonly lineIdentity: string;
  readonly content: ReactNode;
};

export type NoticeLinesBandInputs = {
  readonly bandLabel: string;
  readonly lines: readonly NoticeBandLine[];
  readonly footer?: ReactNode;
  readonly tone: NoticeBandTone;
  readonly edge?: NoticeBandEdge;
  readonly sizing?: NoticeBandSizing;
  readonly isOneLineOnWideWindow?: boolean;
  /** The texts of the one-line form. */
  readonly summaryText: string;
  readonly summarySupplement?: string;
  readonly shortenedText?: string;
  readonly detailLabel: string;
};

/** Several notices under one band: listed in it, or in a window that its one line opens. */
export function NoticeLinesBand(inputs: NoticeLinesBandInputs) {
  const { bandLabel, lines, footer, tone, edge = NoticeBandEdge.BOXED, sizing } = inputs;
  const isOneLine = useIsPhoneWidth() || inputs.isOneLineOnWideWindow;
  if (lines.length === 0) return null;
  const list = (
    <>
      <ul className="flex flex-col gap-2 wrap-break-word">
        {lines.map(({ lineIdentity, content }) => (
          <li key={lineIdentity}>{content}</li>
        ))}
      </ul>
      {footer && <div className="mt-2 text-xs">{footer}</div>}
    </>
  );
  return (
    <section
      aria-label={bandLabel}
      data-notice-lines-band=""
      className={cn(sizing === NoticeBandSizing.CONTENT_WIDTH && 'w-fit max-w-full')}
    >
      {isOneLine ? (
        <OneLineBand {...inputs}>{list}</OneLineBand>
      ) : (
        <div className={cn(noticeBandClassOf(tone, edge), 'px-3 py-2.5')}>{list}</div>
      )}
    </section>
  );
}

/** Goes away with the last notice, so that the next one does not find its window open. */
function OneLineBand({
  bandLabel,
  tone,
  edge,
  sizing,
  summaryText,
  summarySupplement,
  shortenedText,
  detailLabel,
  children,
}: NoticeLinesBandInputs & { readonly children: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <NoticeBand
        tone={tone}
        text={summaryText}
        supplement={summarySupplement}
        isSupplementForWidePlacementOnly={false}
        edge={edge}
        sizing={sizing}
        shortenedText={shortenedText}
        pressing={{
          kind: NoticeBandPressingKind.OPENS_DETAIL,
          label: detailLabel,
          onOpen: () => setIsOpen(true),
        }}
      />
      <ScreenWindow
        isOpen={isOpen}
        onOpenChange={setIsOpen}
        title={bandLabel}
        showsCloseMark
        centerWindowClassName="max-w-md"
      >
        {/* biome-ignore lint/a11y: not pressed itself, it hears the presses of its controls */}
        <div
          data-notice-lines-sheet=""
          onClick={(event) => {
            if (isOnButtonOrLink(event)) setIsOpen(false);
          }}
        >
          {children}
        </div>
      </ScreenWindow>
    </>
  );
}

/** Not in a window that a line opened, whose presses React passes on too. */
function isOnButtonOrLink({ target, currentTarget }: MouseEvent<HTMLElement>): boolean {
  return (
    target instanceof Element &&
    currentTarget.contains(target) &&
    target.closest('button, a') !== null
  );
}
