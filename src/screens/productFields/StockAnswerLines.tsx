import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { StockAnswers } from './stockAnswers.ts';
import type { SentAnswers } from './variationFieldAnswers.ts';

export function StockAnswerLines({
  answers: { notices, infoLines },
}: {
  readonly answers: StockAnswers;
}) {
  return (
    <>
      <NoticeLines notices={notices} />
      <DoneLines texts={infoLines} />
    </>
  );
}

export function VariationFieldAnswerLines({
  answers: { notices, problemLines, doneLines },
}: {
  readonly answers: SentAnswers;
}) {
  return (
    <>
      <NoticeLines notices={notices} />
      {problemLines.map((text) => (
        <p key={text} role="alert" className="text-xs text-danger">
          {text}
        </p>
      ))}
      <DoneLines texts={doneLines} />
    </>
  );
}

function NoticeLines({ notices }: { readonly notices: readonly CustomerNotice[] }) {
  return notices.map((notice) => <ScreenNoticeLine key={notice.text} notice={notice} />);
}

function DoneLines({ texts }: { readonly texts: readonly string[] }) {
  return texts.map((text) => (
    <p key={text} role="status" className="text-xs text-ink-faint">
      {text}
    </p>
  ));
}
