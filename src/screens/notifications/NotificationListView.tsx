import { BellIcon } from 'lucide-react';
import { AnswerSheetOfOpening } from '#screens/attentions/AnswerSheetOfOpening.tsx';
import {
  canOpenAnswerSheet,
  notificationAnswerOpeningOf,
} from '#screens/attentions/notificationAnswerOpening.ts';
import type { NotificationScreenPorts } from '#screens/attentions/notificationScreenPorts.ts';
import { OutcomeLine } from '#screens/attentions/OutcomeLine.tsx';
import type { ScreenNotification } from '#screens/catalogue/notifications/notificationKinds.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { EventGroupTableSurface } from '#screens/kit/eventLines/EventGroup.tsx';
import { EventColumnInset } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  useCanLogInToPlatformsHere,
  useFrameBandsReadingRequest,
} from '#screens/navigation/frameBandsHandedDown.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { useFrameCountReread } from '#screens/navigation/rereads/frameCountReread.ts';
import { SALES_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { NotificationGroupsView } from './NotificationGroupsView.tsx';
import { describeNotificationGroups, type NotificationLineAbilities } from './notificationLines.ts';
import { EMPTY_NOTIFICATIONS_TEXTS } from './notificationScreenTexts.ts';
import { RetryableFailuresWindow } from './RetryableFailuresWindow.tsx';
import { SeenNotificationsSection } from './SeenNotificationsSection.tsx';
import { useMinuteClock } from './useMinuteClock.ts';
import {
  NotificationOutcomePlace,
  useNotificationOperations,
} from './useNotificationOperations.ts';

const { NOTIFICATION_LIST, SEEN_NOTIFICATIONS } = NotificationOutcomePlace;

/** One page of notifications, with all that the seller can do about them. */
export function NotificationListView({
  ports,
  notifications,
  readAt,
  isFirstPage,
  reread,
}: {
  readonly ports: NotificationScreenPorts;
  readonly notifications: readonly ScreenNotification[];
  readonly readAt: Date;
  readonly isFirstPage: boolean;
  readonly reread: () => Promise<void>;
}) {
  const now = useMinuteClock(ports.clock, readAt);
  const rereadFrameBands = useFrameBandsReadingRequest();
  const rereadFrameCounts = useFrameCountReread();
  const rereadAfterAnswer = () => {
    rereadFrameBands();
    rereadFrameCounts();
    return reread();
  };
  const { closeWindow, openedWindow, outcome, press, sendingIds } = useNotificationOperations(
    ports,
    rereadAfterAnswer,
  );
  const answerWindowPorts = { ...ports, doubleSaleAcknowledgementPort: ports.serverPort };
  const abilities: NotificationLineAbilities = {
    answerOpeningOf: (notification) => {
      const opening = notificationAnswerOpeningOf(notification);
      return opening && canOpenAnswerSheet(opening, answerWindowPorts) ? opening : null;
    },
    canAnswerUnsellableBundle: ports.unsellableBundleAnswerPorts !== undefined,
    hostKind: useScreenHost().hostKind,
    canLogInToPlatformsHere: useCanLogInToPlatformsHere(),
    declaredPlatforms: useScreenDeclaredPlatforms(),
  };
  // A notification that has left the list was settled, though the answer got lost.
  const isDoneAllTheSame =
    outcome?.place === NOTIFICATION_LIST &&
    !outcome.outcome.isDone &&
    outcome.outcome.isEndOpen &&
    !notifications.some(({ notificationId }) => notificationId === outcome.notificationId);
  const outcomeLineAt = (place: NotificationOutcomePlace) =>
    outcome?.place === place &&
    !isDoneAllTheSame && (
      <EventColumnInset>
        <OutcomeLine outcome={outcome.outcome} />
      </EventColumnInset>
    );
  return (
    <>
      {outcomeLineAt(NOTIFICATION_LIST)}
      {notifications.length > 0 ? (
        <NotificationGroupsView
          groups={describeNotificationGroups(notifications, now, abilities)}
          isFirstPage={isFirstPage}
          sendingIds={sendingIds}
          onPress={(notificationId, intent) => press(NOTIFICATION_LIST, notificationId, intent)}
        />
      ) : (
        <EventGroupTableSurface>
          <EmptyState
            icon={<BellIcon />}
            title={EMPTY_NOTIFICATIONS_TEXTS.title}
            description={EMPTY_NOTIFICATIONS_TEXTS.description}
            action={
              <LinkConfirmingLeaving
                to={SALES_SCREEN_PATH_IN_FRAME}
                className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
              >
                {EMPTY_NOTIFICATIONS_TEXTS.openSalesLabel}
              </LinkConfirmingLeaving>
            }
          />
        </EventGroupTableSurface>
      )}
      <SeenNotificationsSection
        ports={ports}
        now={now}
        abilities={abilities}
        listedNotifications={notifications}
        outcomeLine={outcomeLineAt(SEEN_NOTIFICATIONS)}
        sendingIds={sendingIds}
        onPress={(notificationId, intent) => press(SEEN_NOTIFICATIONS, notificationId, intent)}
      />
      {openedWindow && 'entrance' in openedWindow && (
        <RetryableFailuresWindow
          entrance={openedWindow.entrance}
          ports={ports}
          onRetried={() => void rereadAfterAnswer()}
          onClose={closeWindow}
        />
      )}
      {openedWindow && 'opening' in openedWindow && (
        <AnswerSheetOfOpening
          opening={openedWindow.opening}
          ports={answerWindowPorts}
          productCoverImageUrl={openedWindow.productCoverImageUrl}
          onClosed={() => {
            closeWindow();
            void rereadAfterAnswer();
          }}
        />
      )}
    </>
  );
}
