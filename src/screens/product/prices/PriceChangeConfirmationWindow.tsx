import { useEffect, useRef, useState } from 'react';
import { isPriceEditSaved, type PriceEdit } from '#screens/catalogue/fields/committedPrice.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import { OperationWindow, OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowInitialFocus } from '#screens/kit/windows/windowLooks.ts';
import {
  DECLINED_SAVING_ANSWER,
  FOUND_SAVED_ANSWER,
  NOT_REACHED_SAVING_ANSWER,
  type PriceSavingAnswer,
} from '../fields/priceSavingAnswer.ts';
import { PriceChangeConfirmationLineFields } from './PriceChangeConfirmationLineFields.tsx';
import type { PriceChangeWindowContents } from './priceChangeConfirmingStep.ts';
import { firstLineInputOf } from './priceChangeLineInput.ts';
import { PRICE_CHANGE_CONFIRMATION_TITLE, priceChangeDescriptionOf } from './priceChangeTexts.ts';
import {
  firstWindowStateOf,
  heldListingSwitchIdsOf,
  linesOnProduct,
  type PriceChangeWindowState,
  priceEditOfConfirmation,
  windowStateAfterInput,
  windowStateAfterSavingAnswer,
  windowStateAfterUnreadableLines,
} from './priceChangeWindowState.ts';

type PriceChangeConfirmationWindowInputs = {
  readonly contents: PriceChangeWindowContents;
  /** As it is read while the window is open. */
  readonly product: ProductDetail | null;
  /** Reads the product again. */
  readonly noticeBeforeSending: () => Promise<CustomerNotice | null>;
  readonly onSave: (priceEdit: PriceEdit) => Promise<PriceSavingAnswer>;
  /** With the answer that saved the prices, or the seller's no. */
  readonly onEnd: (answer: PriceSavingAnswer) => void;
};

/** Shows what each marketplace will charge before a price that they follow is changed. */
export function PriceChangeConfirmationWindow({
  contents: { confirmation, committedPrice, summary, priceRoundingUnitYen },
  product,
  noticeBeforeSending,
  onSave,
  onEnd,
}: PriceChangeConfirmationWindowInputs) {
  const [state, setState] = useState(() => firstWindowStateOf(confirmation));
  const [isSaving, setIsSaving] = useState(false);
  const { form, showRefusal } = useRefusalInView();
  const isShown = useIsShown();
  const lookForResult = useLostAnswer(product);
  const { lineInputs } = state;
  const lines = product
    ? linesOnProduct(confirmation.lines, lineInputs, product, priceRoundingUnitYen)
    : confirmation.lines;
  const heldSwitchIds = product ? heldListingSwitchIdsOf(product) : [];
  const latestEdit = useLatestValue(
    priceEditOfConfirmation(committedPrice, { ...confirmation, lines }, lineInputs),
  );

  const save = async () => {
    if (isSaving) return;
    lookForResult(null);
    setIsSaving(true);
    // Every line is sent, and an outdated one would undo a price that was set elsewhere.
    const notice = await noticeBeforeSending();
    // The page has gone meanwhile, and the seller has been told that nothing is saved.
    if (!isShown.current) return;
    const edit = latestEdit.current;
    if (!edit.isReadable) {
      setIsSaving(false);
      setState((latest) => windowStateAfterUnreadableLines(latest, edit.lineNotices));
      showRefusal();
      return;
    }
    const answer = notice
      ? { ...NOT_REACHED_SAVING_ANSWER, notice }
      : await answerOf(onSave, edit.priceEdit);
    if (answer.end === SaveEnd.SAVED) {
      onEnd(answer);
      return;
    }
    setIsSaving(false);
    setState((latest) => windowStateAfterSavingAnswer(latest, lines, answer));
    showRefusal();
    if (answer.end !== SaveEnd.NOT_REACHED) return;
    lookForResult({
      isDoneOn: (latestProduct) => {
        // Compares what is typed by now, not what was sent.
        const { current } = latestEdit;
        return (
          latestProduct !== null &&
          current.isReadable &&
          isPriceEditSaved(current.priceEdit, latestProduct)
        );
      },
      onFoundDone: () => onEnd(FOUND_SAVED_ANSWER),
    });
  };

  const dismiss = () => onEnd(DECLINED_SAVING_ANSWER);
  return (
    <OperationWindow
      isOpen
      onClose={dismiss}
      title={PRICE_CHANGE_CONFIRMATION_TITLE}
      description={priceChangeDescriptionOf(summary)}
      initialFocus={WindowInitialFocus.TITLE}
    >
      <form
        ref={form}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          void save();
        }}
      >
        <ul className="@container flex flex-col divide-y divide-line border-y border-line">
          {lines.map((line) => (
            <PriceChangeConfirmationLineFields
              key={line.listingSwitchId}
              line={line}
              lineInput={lineInputs.get(line.listingSwitchId) ?? firstLineInputOf(line)}
              lineNotice={state.lineNotices.get(line.listingSwitchId) ?? null}
              rangeProblem={state.lineRangeProblems.get(line.listingSwitchId) ?? null}
              priceRoundingUnitYen={priceRoundingUnitYen}
              isHeld={heldSwitchIds.includes(line.listingSwitchId)}
              isDisabled={isSaving}
              onLineInput={(input) =>
                setState((latest) => windowStateAfterInput(latest, lines, line, input))
              }
            />
          ))}
        </ul>
        <p className="mt-3 text-xs text-ink-faint">
          片方を変更すると、もう片方も変わります。{' '}
          <InfoHint label="増減と価格の入力">
            増減を変更すると、保存する価格が変わります。価格を直接入力することもできます。%
            で計算した価格は、設定＞価格の丸めの単位で四捨五入します。下げるときは、増減の先頭に -
            を付けます（例 -10）。
          </InfoHint>
        </p>
        <PriceChangeWindowFoot state={state} />
        <OperationWindowActions
          confirmLabel={isSaving ? '保存しています…' : '保存'}
          isConfirmable
          isSending={isSaving}
          onCancel={dismiss}
        />
      </form>
    </OperationWindow>
  );
}

function PriceChangeWindowFoot({ state }: { readonly state: PriceChangeWindowState }) {
  const { rangeProblemsOffLines, failureNotice } = state;
  if (rangeProblemsOffLines.length === 0 && !failureNotice) return null;
  return (
    <div data-price-change-window-foot="" className="mt-3 flex scroll-mb-24 flex-col gap-1">
      {rangeProblemsOffLines.map((problem) => (
        <p key={problem.listingSwitchId} className="text-xs text-danger">
          {priceRangeProblemText(problem)}
        </p>
      ))}
      {failureNotice && <ScreenNoticeLine notice={failureNotice} />}
    </div>
  );
}

/** Brings what was refused into view, once it is drawn: the first price to mend, or else the foot. */
function useRefusalInView() {
  const form = useRef<HTMLFormElement>(null);
  const [refusalCount, setRefusalCount] = useState(0);
  useEffect(() => {
    if (refusalCount === 0) return;
    const priceToMend = form.current?.querySelector<HTMLInputElement>('input[aria-invalid=true]');
    priceToMend?.focus({ preventScroll: true });
    priceToMend?.scrollIntoView({ block: 'center' });
    if (!priceToMend) {
      form.current?.querySelector('[data-price-change-window-foot]')?.scrollIntoView();
    }
  }, [refusalCount]);
  return { form, showRefusal: () => setRefusalCount((count) => count + 1) };
}

async function answerOf(
  onSave: PriceChangeConfirmationWindowInputs['onSave'],
  priceEdit: PriceEdit,
): Promise<PriceSavingAnswer> {
  try {
    return await onSave(priceEdit);
  } catch (failure) {
    console.error(
      '[PriceChangeConfirmationWindow] onSave が投げた（約束は投げない。届かなかったとして出す）',
      failure,
    );
    return {
      ...NOT_REACHED_SAVING_ANSWER,
      notice: noticeOfFailedAnswer({ kind: ServerAnswerKind.NOT_REACHED }),
    };
  }
}
