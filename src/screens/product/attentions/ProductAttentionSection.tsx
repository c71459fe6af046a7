import { useState } from 'react';
import { AttentionAnswerWindow } from '#screens/attentions/AttentionAnswerWindow.tsx';
import {
  ATTENTION_ACTION_CLASS,
  AttentionLineAction,
} from '#screens/attentions/AttentionLineAction.tsx';
import { answerQuestionsByLineOf } from '#screens/attentions/attentionQuestions.ts';
import { BundleRequestAnswerWindow } from '#screens/attentions/BundleRequestAnswerWindow.tsx';
import {
  bundleRequestOpeningsByLineOf,
  bundleRequestPlatformNameOf,
} from '#screens/attentions/bundleRequestQuestions.ts';
import { OutcomeLine } from '#screens/attentions/OutcomeLine.tsx';
import type { ProductNoticeBeforeSending } from '#screens/attentions/StockReturnAnswerQuestion.tsx';
import type { AnsweredProduct } from '#screens/attentions/useAttentionAnswerSending.ts';
import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import {
  type AttentionLine,
  accountPlatformsOf,
  attentionLinesOf,
} from '#screens/catalogue/product/attentionLines.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { NoticeLineToneIcon } from '#screens/kit/bands/NoticeBand.tsx';
import { NoticeLinesBand } from '#screens/kit/bands/NoticeLinesBand.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { AttentionFailureRetryAction } from './AttentionFailureRetryAction.tsx';
import { attentionBandToneOf, attentionLineLooksOf } from './attentionLineLooks.ts';
import { failureRetryTargetsByLineOf } from './failureRetries.ts';
import { noticeLinesDetailLabelOf } from './needsSettingBand.ts';
import { useAttentionFailureRetry } from './SendingFailureRetriesProvider.tsx';

type AttentionPorts = Partial<
  Pick<
    ListingScreenPorts,
    | 'serverPort'
    | 'attentionAnswerServerPort'
    | 'importScreenPorts'
    | 'listingUrlIdReadingPort'
    | 'failureRetryServerPort'
    | 'bundleRequestAnswerServerPort'
    | 'bundleListingReadingPort'
  >
>;

type ProductAttentionSectionInputs = {
  readonly product: AnsweredProduct & Pick<ProductDetail, 'attentions'>;
  /** What is typed into the product. */
  readonly account: SavingAccount;
  readonly onScrollToFocus: (focus: ProductScreenFocus) => void;
  readonly answerPorts?: AttentionPorts;
  /** Reads the product again; the promise ends when the screen shows it. */
  readonly onAnswered?: () => unknown;
  readonly noticeBeforeSending?: ProductNoticeBeforeSending;
};

const ANSWER_LABEL = '対応する';

/** What waits for the seller, with what to do about it. */
export function ProductAttentionSection({
  product,
  account,
  onScrollToFocus,
  answerPorts = {},
  onAnswered = () => {},
  noticeBeforeSending = async () => null,
}: ProductAttentionSectionInputs) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  /** The lines whose windows are open; a window outlives its line. */
  const [answeredLine, setAnsweredLine] = useState<AttentionLine | null>(null);
  const [bundleLine, setBundleLine] = useState<AttentionLine | null>(null);
  const {
    attentionAnswerServerPort,
    bundleRequestAnswerServerPort,
    failureRetryServerPort,
    serverPort: productReadingPort,
    ...readingPorts
  } = answerPorts;
  const retry = useAttentionFailureRetry(failureRetryServerPort, account, onAnswered);

  const { attentions, listingSettings } = product;
  const accountPlatforms = accountPlatformsOf(listingSettings, declaredPlatforms);
  const lines = attentionLinesOf(attentions, accountPlatforms);
  const looks = attentionLineLooksOf(attentions, accountPlatforms);
  const retryTargets = failureRetryTargetsByLineOf(attentions, accountPlatforms);
  const questions = answerQuestionsByLineOf(attentions, accountPlatforms);
  const bundleOpenings = bundleRequestOpeningsByLineOf(attentions, accountPlatforms);
  if (lines.length === 0 && !answeredLine && !bundleLine) return null;

  const drawLine = (line: AttentionLine) => {
    const { lineIdentity, text, attentionCount } = line;
    const targets = retryTargets.get(lineIdentity);
    const isSentElsewhere = targets !== undefined && retry.isSendingAny(targets);
    return (
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <LineText
          tone={looks.get(lineIdentity)?.tone ?? NoticeBandTone.ATTENTION}
          text={text}
          attentionCount={attentionCount}
        />
        <div className="flex flex-wrap gap-2 empty:hidden">
          <AttentionLineAction line={line} onScrollToFocus={onScrollToFocus} />
          {attentionAnswerServerPort && questions.has(lineIdentity) && (
            <AnswerButton onPress={() => setAnsweredLine(line)} />
          )}
          {bundleRequestAnswerServerPort && bundleOpenings.has(lineIdentity) && (
            <AnswerButton onPress={() => setBundleLine(line)} />
          )}
          {failureRetryServerPort && targets && (
            <AttentionFailureRetryAction
              isSending={retry.sendingLineIdentity === lineIdentity || isSentElsewhere}
              isAnySending={retry.sendingLineIdentity !== null || isSentElsewhere}
              onRetry={() => void retry.retryLine(line, targets)}
            />
          )}
        </div>
      </div>
    );
  };

  const askedQuestions = (answeredLine && questions.get(answeredLine.lineIdentity)) ?? [];
  // Some lines stand for several marketplaces.
  const askedAccount = accountPlatforms.find(
    (one) => one.platformAccountId === askedQuestions[0]?.platformAccountId,
  );
  const openings = (bundleLine && bundleOpenings.get(bundleLine.lineIdentity)) ?? [];
  return (
    <div
      id={productScreenAnchorIdOf({ kind: ProductScreenFocusKind.ATTENTIONS })}
      className="flex scroll-mt-4 flex-col gap-2"
    >
      <NoticeLinesBand
        bandLabel="要対応"
        tone={attentionBandToneOf(attentions)}
        lines={lines.map((line) => ({
          lineIdentity: line.lineIdentity,
          content: drawLine(line),
        }))}
        isOneLineOnWideWindow={lines.length > 1}
        summaryText={lines[0]?.text ?? ''}
        detailLabel={noticeLinesDetailLabelOf(lines.length)}
      />
      {retry.outcome && <OutcomeLine outcome={retry.outcome} />}
      {attentionAnswerServerPort && answeredLine && (
        <AttentionAnswerWindow
          isOpen
          product={product}
          questions={askedQuestions}
          platformName={askedAccount?.platformName ?? PLATFORM_FALLBACK_NAME}
          ports={{ ...readingPorts, attentionAnswerServerPort, productReadingPort }}
          onAnswered={onAnswered}
          noticeBeforeSending={noticeBeforeSending}
          onClose={() => setAnsweredLine(null)}
        />
      )}
      {bundleRequestAnswerServerPort && bundleLine && (
        <BundleRequestAnswerWindow
          isOpen
          openings={openings}
          platformName={bundleRequestPlatformNameOf(openings, accountPlatforms)}
          ports={{ ...readingPorts, bundleRequestAnswerServerPort }}
          onAnswered={onAnswered}
          onClose={() => setBundleLine(null)}
        />
      )}
    </div>
  );
}

function LineText({
  tone,
  text,
  attentionCount,
}: {
  readonly tone: NoticeBandTone;
  readonly text: string;
  readonly attentionCount: number;
}) {
  return (
    <p className={cn('flex min-w-0 items-start gap-2 text-sm font-medium', CLASS_OF_TONE[tone])}>
      <NoticeLineToneIcon tone={tone} />
      <span className="min-w-0">
        {text}
        {attentionCount > 1 && (
          <span className="ml-2 text-xs font-normal whitespace-nowrap text-ink-soft">
            {attentionCount} 件
          </span>
        )}
      </span>
    </p>
  );
}

function AnswerButton({ onPress }: { readonly onPress: () => void }) {
  return (
    <button type="button" onClick={onPress} className={ATTENTION_ACTION_CLASS}>
      {ANSWER_LABEL}
    </button>
  );
}

const CLASS_OF_TONE: Readonly<Record<NoticeBandTone, string>> = {
  [NoticeBandTone.DANGER]: 'text-danger',
  [NoticeBandTone.ATTENTION]: 'text-warning',
  [NoticeBandTone.PLAIN]: 'text-ink-soft',
};
