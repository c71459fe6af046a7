import { TriangleAlertIcon } from 'lucide-react';
import {
  ALL_TRADES_VALID_GUIDE,
  ALL_TRADES_VALID_LABEL,
  CANCELLED_TRADE_CHOICE_LABEL,
  type CompetingTradeView,
  DOUBLE_SALE_ANSWER_SHEET_DESCRIPTION,
  DOUBLE_SALE_ANSWER_SHEET_TITLE,
  describeCompetingSales,
  doubleSaleSubjectOf,
} from '#screens/catalogue/notifications/doubleSaleAnswer.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  ANSWER_SHEET_SMALL_LEAD_CLASS,
  AnswerSheet,
  AnswerSheetDoneTexts,
  AnswerSheetRecordedLine,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetCloseActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { BADGE_TONE_OF_STATUS_COLOR, StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { WindowDismissLook } from '#screens/kit/windows/windowLooks.ts';
import type { AnswerWindowPorts } from './notificationAnswerOpening.ts';
import type {
  DoubleSaleAnswerServerPort,
  NotificationAnswerPorts,
} from './notificationScreenPorts.ts';
import { SendingButton } from './SendingButton.tsx';
import { StockReturnFollowUp } from './StockReturnFollowUp.tsx';
import { useDoubleSaleAnswer } from './useDoubleSaleAnswer.ts';

type DoubleSaleAnswering = ReturnType<typeof useDoubleSaleAnswer>;

/** Which of the trades that compete for the same stock the seller has cancelled. Open while it is drawn. */
export function DoubleSaleAnswerWindow({
  notificationId,
  serverPort,
  acknowledgementPort,
  followUpPorts,
  productCoverImageUrl,
  onClosed,
}: {
  readonly notificationId: number;
  readonly serverPort: DoubleSaleAnswerServerPort;
  readonly acknowledgementPort: AnswerWindowPorts['doubleSaleAcknowledgementPort'];
  /** Without them, the stock of a cancelled trade is asked about elsewhere. */
  readonly followUpPorts: NotificationAnswerPorts | undefined;
  readonly productCoverImageUrl: string | null;
  readonly onClosed: () => void;
}) {
  const answering = useDoubleSaleAnswer(
    notificationId,
    serverPort,
    acknowledgementPort,
    followUpPorts !== undefined,
  );
  const { followUpOpening, outcome, sales } = answering;
  return (
    <AnswerSheet
      isOpen
      title={DOUBLE_SALE_ANSWER_SHEET_TITLE}
      subject={sales && doubleSaleSubjectOf(sales)}
      subjectPhotoUrl={productCoverImageUrl}
      onClose={onClosed}
    >
      {followUpOpening && followUpPorts ? (
        <StockReturnFollowUp
          opening={followUpOpening}
          fallbackText={outcome?.isDone ? outcome.text : followUpOpening.recordedText}
          ports={followUpPorts}
          onClose={onClosed}
        />
      ) : outcome?.isDone && sales?.isUnresolved === false ? (
        <>
          <AnswerSheetDoneTexts texts={[outcome.text]} />
          <AnswerSheetCloseActions onClose={onClosed} />
        </>
      ) : (
        <CompetingTrades answering={answering} onClosed={onClosed} />
      )}
    </AnswerSheet>
  );
}

function CompetingTrades({
  answering: { acknowledge, chooseCancelledTrade, outcome, readingNotice, reread, sales },
  onClosed,
}: {
  readonly answering: DoubleSaleAnswering;
  readonly onClosed: () => void;
}) {
  const description = sales && describeCompetingSales(sales);
  const guides = [description?.emptyGuide, description?.unresolvedGuide].filter(Boolean);
  const notice = outcome?.isDone === false ? outcome.notice : readingNotice;
  const isCloseOffered = outcome?.isDone || readingNotice || sales?.isUnresolved === false;
  return (
    <>
      {outcome?.isDone === true && <AnswerSheetRecordedLine text={outcome.text} />}
      <NoticeInView notice={notice} />
      {sales?.isUnresolved !== false && (
        <p className={ANSWER_SHEET_LEAD_CLASS}>{DOUBLE_SALE_ANSWER_SHEET_DESCRIPTION}</p>
      )}
      {!sales && !readingNotice && (
        <p role="status" className={ANSWER_SHEET_LEAD_CLASS}>
          並べる取引を読んでいます…
        </p>
      )}
      {guides.map((guide) => (
        <p key={guide} className={ANSWER_SHEET_SMALL_LEAD_CLASS}>
          {guide}
        </p>
      ))}
      {description && description.tradeViews.length > 0 && (
        <ul className="flex flex-col gap-3">
          {description.tradeViews.map((view) => (
            <CompetingTrade
              key={view.saleId}
              view={view}
              onChoose={() => chooseCancelledTrade(view.saleId)}
            />
          ))}
        </ul>
      )}
      {acknowledge && sales?.isUnresolved && (
        <div className="flex flex-col items-start gap-2 border-t border-line pt-4">
          <p className={ANSWER_SHEET_SMALL_LEAD_CLASS}>{ALL_TRADES_VALID_GUIDE}</p>
          <SendingButton label={ALL_TRADES_VALID_LABEL} onPress={acknowledge} />
        </div>
      )}
      {isCloseOffered && (
        <AnswerSheetCloseActions
          onClose={onClosed}
          secondaryOperation={
            readingNotice ? { label: '再読み込み', onPress: () => void reread() } : undefined
          }
        />
      )}
    </>
  );
}

function CompetingTrade({
  view,
  onChoose,
}: {
  readonly view: CompetingTradeView;
  readonly onChoose: () => Promise<void>;
}) {
  const guide = view.cancelFirstGuide ?? view.unchoosableGuide;
  return (
    <li className="flex flex-col items-start gap-2 rounded-xl border border-line p-4">
      <div className="flex flex-wrap items-center gap-2">
        <PlatformLogo platform={view} isDecorative />
        <h3 className="text-sm font-semibold">{view.platformName}</h3>
        <StatusBadge
          label={view.tradeStateLabel}
          tone={BADGE_TONE_OF_STATUS_COLOR[view.tradeStateColor]}
        />
      </div>
      <p className="text-sm leading-6 text-ink-soft tabular-nums">
        {/* Some marketplaces tell only when the trade last changed. */}
        {view.soldAtText} までに売れました・{view.quantityText}
      </p>
      {view.shortageText !== null && (
        <p className="flex items-center gap-1.5 text-sm leading-6 text-warning tabular-nums">
          <TriangleAlertIcon aria-hidden="true" className="size-4 shrink-0" />
          {view.shortageText}
        </p>
      )}
      {guide !== null && <p className={ANSWER_SHEET_SMALL_LEAD_CLASS}>{guide}</p>}
      {view.isChoosable && (
        <SendingButton
          label={CANCELLED_TRADE_CHOICE_LABEL}
          askFirst={() =>
            confirmDialog({
              ...view.confirmation,
              tone: 'danger',
              dismissLook: WindowDismissLook.QUIET,
            })
          }
          onPress={onChoose}
        />
      )}
    </li>
  );
}
