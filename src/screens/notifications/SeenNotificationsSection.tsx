import { type ReactNode, useEffect, useState } from 'react';
import type { NotificationScreenPorts } from '#screens/attentions/notificationScreenPorts.ts';
import type { ScreenNotification } from '#screens/catalogue/notifications/notificationKinds.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { EventGroup, EventGroupLoading } from '#screens/kit/eventLines/EventGroup.tsx';
import {
  EventColumnInset,
  EventGroupCalmLine,
  EventGroupFootnote,
} from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { type NotificationPressing, notificationLinesOf } from './NotificationGroupsView.tsx';
import {
  describeSeenNotificationLines,
  type NotificationLineAbilities,
} from './notificationLines.ts';
import { SEEN_NOTIFICATIONS_TEXTS } from './notificationScreenTexts.ts';

type SeenNotificationsInputs = NotificationPressing & {
  readonly ports: Pick<NotificationScreenPorts, 'serverPort'>;
  readonly now: Date;
  readonly abilities: NotificationLineAbilities;
  /** What the list above shows already. */
  readonly listedNotifications: readonly ScreenNotification[];
};

/** What the seller has read or settled, behind a button. */
export function SeenNotificationsSection({
  outcomeLine,
  ...inputs
}: SeenNotificationsInputs & { readonly outcomeLine: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <section aria-label={SEEN_NOTIFICATIONS_TEXTS.groupName} className="flex flex-col gap-3">
      <EventColumnInset>
        <button
          type="button"
          aria-expanded={isOpen}
          className={cn(buttonLinkClass, '-ml-2')}
          onClick={() => setIsOpen(!isOpen)}
        >
          {isOpen ? SEEN_NOTIFICATIONS_TEXTS.hideLabel : SEEN_NOTIFICATIONS_TEXTS.showLabel}
        </button>
      </EventColumnInset>
      {outcomeLine}
      {isOpen && <SeenNotifications {...inputs} />}
    </section>
  );
}

function SeenNotifications({
  ports: { serverPort },
  now,
  abilities,
  listedNotifications,
  ...pressing
}: SeenNotificationsInputs) {
  const [reading] = useState(() => newServerReading(serverPort.readSeenNotifications));
  const { record, notice } = useRecordReading(reading);
  // With each reading of the list, more may have been seen.
  const [firstListed] = useState(listedNotifications);
  useEffect(() => {
    if (listedNotifications !== firstListed) void reading.reread();
  }, [reading, listedNotifications, firstListed]);
  const listedIds = new Set(listedNotifications.map(({ notificationId }) => notificationId));
  const lines =
    record &&
    describeSeenNotificationLines(
      record.notifications.filter(({ notificationId }) => !listedIds.has(notificationId)),
      now,
      abilities,
    );
  return (
    <>
      {notice && (
        <EventColumnInset>
          <ReadingFailure notice={notice} onReread={reading.reread} />
        </EventColumnInset>
      )}
      {!lines && !notice && (
        <EventGroupLoading label={SEEN_NOTIFICATIONS_TEXTS.loadingLabel} lineCount={3} />
      )}
      {lines?.length === 0 && <EventGroupCalmLine text={SEEN_NOTIFICATIONS_TEXTS.emptyText} />}
      {lines && lines.length > 0 && (
        <EventGroup
          groupName={SEEN_NOTIFICATIONS_TEXTS.groupName}
          count={lines.length}
          footer={<EventGroupFootnote>{SEEN_NOTIFICATIONS_TEXTS.footnote}</EventGroupFootnote>}
        >
          {notificationLinesOf(lines, pressing)}
        </EventGroup>
      )}
    </>
  );
}
