import { QRCodeSVG } from 'qrcode.react';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { type MobileLoginQr, remainingSecondsOfQr, remainingTimeTextOf } from './mobileLoginQr.ts';
import { OperationWindow, OperationWindowCloseActions } from './OperationWindow.tsx';
import { windowSecondaryButtonClass } from './windowLooks.ts';

export type MobileLoginQrWindowInputs = {
  readonly words: {
    readonly title: string;
    readonly description: string;
    readonly footnote: string;
  };
  readonly issueQr: () => Promise<ServerAnswer<MobileLoginQr>>;
  /** Reads what the phone has added meanwhile. */
  readonly onRereadWhileOpen?: () => unknown;
  /** For refusals that only the issuing screen can explain. */
  readonly noticeOfFailure?: typeof noticeOfFailedAnswer;
  readonly onClose: () => void;
  readonly children?: ReactNode;
};

type IssuedQr = MobileLoginQr & { readonly issuedAtMilliseconds: number };

/** Null while a code is being issued. */
type Issue = { readonly qr: IssuedQr } | { readonly failedAnswer: FailedServerAnswer } | null;

const CLOCK_MILLISECONDS = 1000;
const REREADING_MILLISECONDS = 4000;

/** Shows a code that opens Selvio on the seller's phone. Issues it as it opens. */
export function MobileLoginQrWindow({
  words: { title, description, footnote },
  issueQr,
  onRereadWhileOpen,
  noticeOfFailure = noticeOfFailedAnswer,
  onClose,
  children,
}: MobileLoginQrWindowInputs) {
  const { issue, issueAnew } = useIssue(issueQr);
  const latestReread = useLatestValue(onRereadWhileOpen);
  const reread = useCallback(async () => void (await latestReread.current?.()), [latestReread]);
  useRepeatedReread(reread, REREADING_MILLISECONDS);
  return (
    <OperationWindow isOpen onClose={onClose} title={title} description={description}>
      <div className="flex flex-col items-center gap-3 text-center text-sm leading-6">
        {issue === null && <p role="status">QR コードを出しています…</p>}
        {issue && 'qr' in issue && <QrUntilExpiry qr={issue.qr} onReissue={issueAnew} />}
        {issue && 'failedAnswer' in issue && (
          <>
            <ScreenNoticeLine notice={noticeOfFailure(issue.failedAnswer)} />
            <ReissueButton onPress={issueAnew} />
          </>
        )}
        {children}
        <p className="text-xs text-ink-faint">{footnote}</p>
      </div>
      <OperationWindowCloseActions onClose={onClose} />
    </OperationWindow>
  );
}

function useIssue(issueQr: MobileLoginQrWindowInputs['issueQr']) {
  const [issue, setIssue] = useState<Issue>(null);
  const latestIssueQr = useLatestValue(issueQr);
  const issues = useRef(0);
  const issueAnew = useCallback(async () => {
    issues.current += 1;
    const issueNumber = issues.current;
    setIssue(null);
    const answer = await latestIssueQr.current();
    if (issueNumber !== issues.current) return;
    setIssue(
      answer.kind === ServerAnswerKind.DONE
        ? { qr: { ...answer.doneBody, issuedAtMilliseconds: Date.now() } }
        : { failedAnswer: answer },
    );
  }, [latestIssueQr]);
  useEffect(() => {
    issueAnew();
    return () => {
      issues.current += 1;
    };
  }, [issueAnew]);
  return { issue, issueAnew };
}

function QrUntilExpiry({
  qr: { mobileLoginUrl, expiresInSeconds, issuedAtMilliseconds },
  onReissue,
}: {
  readonly qr: IssuedQr;
  readonly onReissue: () => void;
}) {
  const [now, setNow] = useState(issuedAtMilliseconds);
  const tick = useCallback(async () => setNow(Date.now()), []);
  useRepeatedReread(tick, CLOCK_MILLISECONDS);
  const remainingSeconds = remainingSecondsOfQr(expiresInSeconds, issuedAtMilliseconds, now);
  const isExpired = remainingSeconds === 0;
  return (
    <>
      <QRCodeSVG
        value={mobileLoginUrl}
        size={224}
        marginSize={4}
        title="スマホで読み取る QR コード"
        role="img"
        className={cn('forced-color-adjust-none', isExpired && 'opacity-10')}
      />
      {isExpired ? (
        <>
          <p className="font-medium text-warning">有効期限切れ</p>
          <ReissueButton onPress={onReissue} />
        </>
      ) : (
        <p className="tabular-nums">有効期限まで {remainingTimeTextOf(remainingSeconds)}</p>
      )}
    </>
  );
}

function ReissueButton({ onPress }: { readonly onPress: () => void }) {
  return (
    <button type="button" className={windowSecondaryButtonClass} onClick={onPress}>
      再発行
    </button>
  );
}
