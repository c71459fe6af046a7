import { NOTIFICATION_MARK_ICONS } from '#screens/attentions/notificationMarkIcons.tsx';
import { EventLineActionKind } from '#screens/catalogue/lists/eventLinePolicy.ts';
import { StatusBadgeIcon } from '#screens/kit/conditions/StatusBadge.tsx';
import { EventGroup, EventGroupTone } from '#screens/kit/eventLines/EventGroup.tsx';
import {
  EventGroupCalmLine,
  EventGroupFootnote,
} from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { EventLine, type EventLineAction } from '#screens/kit/eventLines/EventLine.tsx';
import {
  isSendingIntent,
  type NotificationIntent,
  NotificationIntentKind,
} from './notificationIntents.ts';
import type { NotificationGroups, NotificationLine } from './notificationLines.ts';
import {
  FRESH_NOTIFICATIONS_FOOTNOTE,
  NO_ATTENTION_TEXT,
  NOTIFICATION_GROUP_NAMES,
} from './notificationScreenTexts.ts';
import { SoldNoticeFactsRow } from './SoldNoticeFactsRow.tsx';

export type NotificationPressing = {
  readonly sendingIds: ReadonlySet<number>;
  readonly onPress: (notificationId: number, intent: NotificationIntent) => void;
};

export function NotificationGroupsView({
  groups: { attentionLines, freshLines },
  isFirstPage,
  ...pressing
}: NotificationPressing & {
  readonly groups: NotificationGroups;
  /** Only the first page has what waits for the seller. */
  readonly isFirstPage: boolean;
}) {
  return (
    <>
      {attentionLines.length > 0 ? (
        <EventGroup
          groupName={NOTIFICATION_GROUP_NAMES.attention}
          count={attentionLines.length}
          tone={EventGroupTone.ATTENTION}
        >
          {notificationLinesOf(attentionLines, pressing)}
        </EventGroup>
      ) : (
        isFirstPage && <EventGroupCalmLine text={NO_ATTENTION_TEXT} />
      )}
      {freshLines.length > 0 && (
        <EventGroup
          groupName={NOTIFICATION_GROUP_NAMES.fresh}
          count={freshLines.length}
          footer={<EventGroupFootnote>{FRESH_NOTIFICATIONS_FOOTNOTE}</EventGroupFootnote>}
        >
          {notificationLinesOf(freshLines, pressing)}
        </EventGroup>
      )}
    </>
  );
}

export function notificationLinesOf(
  lines: readonly NotificationLine[],
  pressing: NotificationPressing,
) {
  return lines.map((line) => (
    <NotificationEventLine key={line.notificationId} line={line} {...pressing} />
  ));
}

function NotificationEventLine({
  line,
  ...pressing
}: NotificationPressing & { readonly line: NotificationLine }) {
  const MarkIcon = NOTIFICATION_MARK_ICONS[line.markPicture];
  return (
    <EventLine
      markIcon={<MarkIcon />}
      markTone={line.markTone}
      title={line.title}
      timeText={line.timeText}
      subject={line.subject ?? undefined}
      subjectStatus={
        line.stateMarkText === undefined
          ? undefined
          : { label: line.stateMarkText, tone: 'neutral', icon: StatusBadgeIcon.CHECK }
      }
      facts={line.soldFacts && <SoldNoticeFactsRow facts={line.soldFacts} />}
      bodyTexts={line.bodyTexts}
      consequenceNoteTexts={line.consequenceNoteTexts}
      action={eventLineActionOf(line, pressing)}
    />
  );
}

function eventLineActionOf(
  { action, notificationId }: NotificationLine,
  { onPress, sendingIds }: NotificationPressing,
): EventLineAction {
  switch (action.kind) {
    case EventLineActionKind.NONE:
      return action;
    case EventLineActionKind.DESTINATION:
      return { kind: action.kind, onPress: () => onPress(notificationId, action.intent) };
    case EventLineActionKind.OPERATIONS: {
      const { primary, quiet } = action;
      const isSending = sendingIds.has(notificationId) && isSendingIntent(primary.intent);
      return {
        kind: action.kind,
        primaryOperation: {
          label: isSending ? '送っています…' : primary.label,
          weight: primary.weight,
          isSending,
          onPress: () => onPress(notificationId, primary.intent),
        },
        quietOperation: quiet && {
          label: quiet.label,
          isDanger: quiet.intent.kind === NotificationIntentKind.ABORT_STOPPED_BULK,
          onPress: () => onPress(notificationId, quiet.intent),
        },
      };
    }
  }
}
