import { createNotificationScreenPorts } from '#screens/attentions/createNotificationScreenPorts.ts';
import type { NotificationScreenPorts } from '#screens/attentions/notificationScreenPorts.ts';
import { EventGroupLoading } from '#screens/kit/eventLines/EventGroup.tsx';
import { EventColumnInset, EventGroupColumn } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { NotificationListView } from './NotificationListView.tsx';
import { notificationPageNavigationOf } from './notificationPaging.ts';
import { NOTIFICATIONS_LOADING_LABEL } from './notificationScreenTexts.ts';
import { PagePositions } from './PagePositions.tsx';
import { useNotificationPageReading } from './useNotificationPageReading.ts';

/** On a narrow screen, the groups below the notice bring no room above it. */
const noticePlaceClass = 'first:pt-3 @pane/screen:first:pt-0';

/** What happened, after what waits for the seller's answer. */
export function NotificationScreenPage({ ports }: { readonly ports?: NotificationScreenPorts }) {
  return (
    <ScreenWithPorts ports={ports} createPorts={createNotificationScreenPorts}>
      {(usedPorts) => <NotificationScreen ports={usedPorts} />}
    </ScreenWithPorts>
  );
}

function NotificationScreen({ ports }: { readonly ports: NotificationScreenPorts }) {
  const { markingNotice, page, readingNotice, reread, stepTo } = useNotificationPageReading(ports);
  const navigation = page && notificationPageNavigationOf(page.place.offset, page.content);
  const hasOtherPages =
    navigation && (navigation.previousOffset !== null || navigation.nextOffset !== null);
  return (
    <EventGroupColumn>
      {readingNotice && (
        <EventColumnInset className={noticePlaceClass}>
          <ReadingFailure notice={readingNotice} onReread={reread} />
        </EventColumnInset>
      )}
      {markingNotice && (
        <EventColumnInset className={noticePlaceClass}>
          <ScreenNoticeLine notice={markingNotice} tone="warning" />
        </EventColumnInset>
      )}
      {!page && !readingNotice && (
        <EventGroupLoading label={NOTIFICATIONS_LOADING_LABEL} lineCount={5} />
      )}
      {page && (
        <NotificationListView
          ports={ports}
          notifications={page.content.notifications}
          readAt={page.readAt}
          isFirstPage={page.place.offset === 0}
          reread={reread}
        />
      )}
      {hasOtherPages && (
        <EventColumnInset>
          <PagePositions
            navigation={navigation}
            totalCount={page.content.totalCount}
            onStep={stepTo}
          />
        </EventColumnInset>
      )}
    </EventGroupColumn>
  );
}
