import { useEffect, useState, useSyncExternalStore } from 'react';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  ANSWER_SHEET_SMALL_LEAD_CLASS,
  AnswerSheetSection,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  isListBeingRead,
  previousListWarningOf,
} from '#screens/session/executorRequests/accountListReading.ts';
import { useSnapshotRefresh } from '#screens/session/executorRequests/useSnapshotRefresh.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { linkTargetsOf } from './attentionAnswers.ts';
import type { AttentionAnswering } from './useAttentionAnswerSending.ts';

/** The listings of which one may be the uncertain one. */
export function LinkTargets({
  answering: { platformName, ports, product, question },
  chosenItemId,
  onChoose,
}: {
  readonly answering: AttentionAnswering;
  readonly chosenItemId: string | null;
  readonly onChoose: (externalItemId: string) => void;
}) {
  const { hostKind } = useScreenHost();
  const { platformAccountId } = question;
  const { importScreenPorts } = ports;
  const [accountIds] = useState(platformAccountId === null ? [] : [platformAccountId]);
  // The uncertain listing is newer than the list that the server has.
  const { readAccountCount, readingStatusByAccountId } = useSnapshotRefresh(
    importScreenPorts?.snapshotRefreshPort ?? null,
    accountIds,
  );
  const [reading] = useState(() =>
    newServerReading(
      async () =>
        (await importScreenPorts?.serverPort.readLinkCandidates(
          product.productId,
          '',
          ScreenOperation.READ_UNCERTAIN_LINK_CANDIDATES,
        )) ?? { kind: ServerAnswerKind.DONE, doneBody: { linkCandidates: [] } },
    ),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: with the list, the candidates change
  useEffect(() => void reading.reread(), [reading, readAccountCount]);
  const { notice, record } = useSyncExternalStore(reading.listenForChange, reading.latest);

  if (!record && notice) return <ReadingFailure notice={notice} onReread={reading.reread} />;
  const isReading =
    !record ||
    (platformAccountId !== null && isListBeingRead(readingStatusByAccountId, platformAccountId));
  const warning =
    importScreenPorts && platformAccountId !== null
      ? previousListWarningOf(platformName, platformAccountId, readingStatusByAccountId, hostKind)
      : null;
  const linkTargets = linkTargetsOf(record?.linkCandidates ?? [], platformAccountId);
  return (
    <>
      {linkTargets.length > 0 && (
        <AnswerSheetSection heading="紐付ける出品">
          <ChoiceLineList
            groupLabel="紐付ける出品"
            offers={linkTargets.map(({ externalItemId, title }) => ({
              choiceName: externalItemId,
              label: `${title}（${externalItemId}）`,
            }))}
            choosing={{
              form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
              chosenChoiceName: chosenItemId,
              onChosenChange: onChoose,
            }}
          />
        </AnswerSheetSection>
      )}
      {isReading && (
        <p role="status" className={ANSWER_SHEET_SMALL_LEAD_CLASS}>
          {platformName}の出品中の一覧を読んでいます…
        </p>
      )}
      {!isReading && linkTargets.length === 0 && (
        <p className={ANSWER_SHEET_SMALL_LEAD_CLASS}>
          紐付けられる出品が見つかりません（「この出品と紐付ける」は、ID
          紐付けの候補にある出品から選びます）。
        </p>
      )}
      {warning && <ScreenNoticeLine notice={warning} tone="warning" />}
    </>
  );
}
