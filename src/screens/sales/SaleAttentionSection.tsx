import { useState } from 'react';
import { AnswerSheetOfOpening } from '#screens/attentions/AnswerSheetOfOpening.tsx';
import type { AnswerWindowPorts } from '#screens/attentions/notificationAnswerOpening.ts';
import { NOTIFICATION_MARK_ICONS } from '#screens/attentions/notificationMarkIcons.tsx';
import { notificationMarkPictureOf } from '#screens/attentions/notificationMarks.ts';
import {
  EventLineActionKind,
  EventMarkTone,
  EventOperationWeight,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import { EventGroup, EventGroupTone } from '#screens/kit/eventLines/EventGroup.tsx';
import { EventColumnInset, EventGroupFootnote } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { EventLine, type EventLineAction } from '#screens/kit/eventLines/EventLine.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import type { SaleAttentionNotifications } from './saleAttentionNotifications.ts';
import {
  attentionOfSaleIntake,
  OPEN_PRODUCT_LABEL,
  type SaleAttention,
  type SaleAttentionOperation,
  SaleAttentionOperationKind,
  saleAttentionsOf,
} from './saleAttentions.ts';
import { SaleIntakeAnswerWindow } from './saleIntake/SaleIntakeAnswerWindow.tsx';
import type { SaleIntakesReading } from './saleIntake/useSaleIntakeAnswering.ts';
import { useSoldListingReading } from './saleIntake/useSoldListingReading.ts';
import { isUnknownToSelvio } from './saleIntakeDescription.ts';
import type { SalesRecord } from './salesReading.ts';
import type { SalesScreenPorts } from './salesScreenPorts.ts';

type OpenedAnswer = {
  readonly attention: SaleAttention;
  readonly operation: Exclude<
    SaleAttentionOperation,
    { readonly kind: SaleAttentionOperationKind.OPEN_PRODUCT }
  >;
};

/** Sales that wait for the seller. Nothing while there are none. */
export function SaleAttentionSection({
  ports,
  intakes,
  notifications,
  intakesReading,
  onReread,
  onAnswerClosed,
}: {
  readonly ports: SalesScreenPorts;
  readonly intakes: ReadRecord<SalesRecord<readonly SaleIntakeAwaitingAnswer[]>>;
  readonly notifications: ReadRecord<SalesRecord<SaleAttentionNotifications>>;
  readonly intakesReading: SaleIntakesReading;
  readonly onReread: () => Promise<unknown>;
  readonly onAnswerClosed: () => void;
}) {
  const openScreen = useConfirmedScreenOpening();
  const [openedAnswer, setOpenedAnswer] = useState<OpenedAnswer | null>(null);
  const answerWindowPorts = answerWindowPortsOf(ports);
  const readAt = latestOf(intakes.record?.readAt, notifications.record?.readAt);
  const attentions = saleAttentionsOf(
    notifications.record?.content.notifications ?? [],
    intakes.record?.content ?? [],
    readAt,
    answerWindowPorts,
  );
  const isCutShort = notifications.record?.content.isCutShort;
  const notice = intakes.notice ?? notifications.notice;
  const actionOf = (attention: SaleAttention): EventLineAction => {
    const { operation, productPath } = attention;
    if (!operation) return { kind: EventLineActionKind.NONE };
    const isMoving = operation.kind === SaleAttentionOperationKind.OPEN_PRODUCT;
    return {
      kind: EventLineActionKind.OPERATIONS,
      primaryOperation: {
        label: operation.label,
        weight: isMoving ? EventOperationWeight.MOVING : EventOperationWeight.SETTLING,
        onPress: () =>
          isMoving
            ? void openScreen(operation.productPath)
            : setOpenedAnswer({ attention, operation }),
      },
      quietOperation:
        productPath === null
          ? null
          : { label: OPEN_PRODUCT_LABEL, onPress: () => void openScreen(productPath) },
    };
  };
  return (
    <>
      {(attentions.length > 0 || isCutShort || notice) && (
        <EventGroup
          groupName="対応が必要な売却"
          // What could not be read isn't counted as nothing.
          count={notice ? undefined : attentions.length}
          tone={EventGroupTone.ATTENTION}
          footer={
            <>
              {isCutShort && (
                <EventGroupFootnote>
                  ほかにも対応が必要な通知があります。通知の画面でご確認ください。
                </EventGroupFootnote>
              )}
              {notice && (
                <EventColumnInset className="py-2">
                  <ReadingFailure notice={notice} onReread={onReread} />
                </EventColumnInset>
              )}
            </>
          }
        >
          {attentions.map((attention) => {
            const { identity, operation } = attention;
            const action = actionOf(attention);
            const unknownSale =
              operation?.kind === SaleAttentionOperationKind.ANSWER_SALE_INTAKE &&
              isUnknownToSelvio(operation.saleIntake) &&
              operation.saleIntake;
            return unknownSale ? (
              <UnknownSaleLine
                key={identity}
                ports={ports}
                saleIntake={unknownSale}
                now={readAt}
                action={action}
              />
            ) : (
              <AttentionLine key={identity} attention={attention} action={action} />
            );
          })}
        </EventGroup>
      )}
      {openedAnswer && (
        <AnswerWindow
          ports={ports}
          openedAnswer={openedAnswer}
          intakesReading={intakesReading}
          readAt={readAt}
          onClose={() => {
            setOpenedAnswer(null);
            onAnswerClosed();
          }}
        />
      )}
    </>
  );
}

/** Only the marketplace can tell what was sold. */
function UnknownSaleLine({
  ports: { bundleListingReadingPort },
  saleIntake,
  now,
  action,
}: {
  readonly ports: SalesScreenPorts;
  readonly saleIntake: SaleIntakeAwaitingAnswer;
  readonly now: Date;
  readonly action: EventLineAction;
}) {
  const soldListing = useSoldListingReading(bundleListingReadingPort, saleIntake)?.record;
  const attention = attentionOfSaleIntake(saleIntake, now, soldListing?.title);
  return <AttentionLine attention={attention} action={action} />;
}

function AttentionLine({
  attention: { bodyTexts, elapsedText, notificationKind, subject, title },
  action,
}: {
  readonly attention: SaleAttention;
  readonly action: EventLineAction;
}) {
  const MarkIcon = NOTIFICATION_MARK_ICONS[notificationMarkPictureOf(notificationKind)];
  return (
    <EventLine
      markIcon={<MarkIcon />}
      markTone={EventMarkTone.ATTENTION}
      title={title}
      timeText={elapsedText}
      subject={subject ?? undefined}
      bodyTexts={bodyTexts}
      action={action}
    />
  );
}

function AnswerWindow({
  ports,
  openedAnswer: { attention, operation },
  intakesReading,
  readAt,
  onClose,
}: {
  readonly ports: SalesScreenPorts;
  readonly openedAnswer: OpenedAnswer;
  readonly intakesReading: SaleIntakesReading;
  readonly readAt: Date;
  readonly onClose: () => void;
}) {
  if (operation.kind === SaleAttentionOperationKind.ANSWER_SALE_INTAKE) {
    return (
      <SaleIntakeAnswerWindow
        ports={ports}
        saleIntake={operation.saleIntake}
        intakesReading={intakesReading}
        now={readAt}
        onClose={onClose}
      />
    );
  }
  return (
    <AnswerSheetOfOpening
      opening={operation.opening}
      ports={answerWindowPortsOf(ports)}
      productCoverImageUrl={attention.subject?.imageUrl ?? null}
      onClosed={onClose}
    />
  );
}

function answerWindowPortsOf({ notificationPorts }: SalesScreenPorts): AnswerWindowPorts {
  return notificationPorts
    ? { ...notificationPorts, doubleSaleAcknowledgementPort: notificationPorts.serverPort }
    : {};
}

function latestOf(...moments: readonly (Date | undefined)[]): Date {
  return new Date(Math.max(...moments.map((moment) => moment?.getTime() ?? 0)));
}
