import { useState } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { ANSWER_SHEET_LEAD_CLASS, AnswerSheet } from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetCloseActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { AttentionAnswerWindow } from './AttentionAnswerWindow.tsx';
import { ATTENTION_ANSWER_SHEET_TITLE } from './attentionAnswerSheetTexts.ts';
import { BundleRequestAnswerWindow } from './BundleRequestAnswerWindow.tsx';
import {
  type AttentionAnswerOpening,
  attentionQuestionsOfOpening,
  type BundleRequestAnswerOpening,
  NOTIFICATION_QUESTION_SETTLED_NOTICE,
  NotificationAnswerWindowKind,
} from './notificationAnswerOpening.ts';
import type { NotificationAnswerPorts } from './notificationScreenPorts.ts';
import { type ProductReading, useProductReading } from './useProductReading.ts';

type WindowInputs<Opening> = {
  readonly opening: Opening;
  readonly ports: NotificationAnswerPorts;
  readonly onClosed: () => void;
};

/** Answers a notification as on the product's screen. Open while it is drawn. */
export function NotificationAnswerWindow({
  opening,
  ports,
  onClosed,
}: WindowInputs<AttentionAnswerOpening | BundleRequestAnswerOpening>) {
  if (opening.kind === NotificationAnswerWindowKind.ATTENTION_ANSWER) {
    return <AttentionWindow opening={opening} ports={ports} onClosed={onClosed} />;
  }
  return (
    <BundleRequestAnswerWindow
      isOpen
      openings={[opening.bundleRequestOpening]}
      platformName={opening.platformName}
      ports={ports.bundleRequestAnswerPorts}
      onAnswered={() => {}}
      onClose={onClosed}
    />
  );
}

function AttentionWindow({ opening, ports, onClosed }: WindowInputs<AttentionAnswerOpening>) {
  const reading = useProductReading(ports.productReadingPort, opening.productId);
  const { record: product, notice } = reading;
  if (product) {
    return (
      <AttentionQuestions
        opening={opening}
        ports={ports}
        product={product}
        reading={reading}
        onClosed={onClosed}
      />
    );
  }
  return (
    <AnswerSheet isOpen title={ATTENTION_ANSWER_SHEET_TITLE} onClose={onClosed}>
      {notice ? (
        <ReadingFailure notice={notice} onReread={reading.reread} />
      ) : (
        <p className={ANSWER_SHEET_LEAD_CLASS}>商品を読んでいます…</p>
      )}
      <AnswerSheetCloseActions onClose={onClosed} />
    </AnswerSheet>
  );
}

function AttentionQuestions({
  opening,
  ports,
  product,
  reading: { reread, noticeBeforeSending },
  onClosed,
}: WindowInputs<AttentionAnswerOpening> & {
  readonly product: ProductDetail;
  readonly reading: ProductReading;
}) {
  const questions = attentionQuestionsOfOpening(opening, product.attentions);
  // Once answered, the product asks no more; the window then shows what came of it.
  const [firstQuestions] = useState(questions);
  if (firstQuestions.length === 0) {
    return (
      <AnswerSheet isOpen title={ATTENTION_ANSWER_SHEET_TITLE} onClose={onClosed}>
        <ScreenNoticeLine notice={NOTIFICATION_QUESTION_SETTLED_NOTICE} />
        <AnswerSheetCloseActions onClose={onClosed} />
      </AnswerSheet>
    );
  }
  return (
    <AttentionAnswerWindow
      isOpen
      product={product}
      questions={questions}
      platformName={opening.platformName}
      ports={{ ...ports.attentionAnswerPorts, productReadingPort: ports.productReadingPort }}
      onAnswered={reread}
      noticeBeforeSending={noticeBeforeSending}
      onClose={onClosed}
    />
  );
}
