import { useCallback, useState } from 'react';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { EventGroupColumn } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useFrameCountReread } from '#screens/navigation/rereads/frameCountReread.ts';
import {
  useRereadOnScreenReturn,
  useScreenRereadTrigger,
} from '#screens/navigation/rereads/screenRereads.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import { createSalesScreenPorts } from './createSalesScreenPorts.ts';
import { SaleAttentionSection } from './SaleAttentionSection.tsx';
import { SoldSalesSection } from './SoldSalesSection.tsx';
import { readSaleAttentionNotifications } from './saleAttentionNotifications.ts';
import { newSalesReading, type TargetKindsReading } from './salesReading.ts';
import type { SalesScreenPorts } from './salesScreenPorts.ts';

const REREADING_MILLISECONDS = 120_000;

/** What was sold where, after the sales that wait for the seller. */
export function SalesScreenPage({ ports }: { readonly ports?: SalesScreenPorts }) {
  return (
    <ScreenWithPorts ports={ports} createPorts={createSalesScreenPorts}>
      {(usedPorts) => <SalesScreen ports={usedPorts} />}
    </ScreenWithPorts>
  );
}

function SalesScreen({ ports }: { readonly ports: SalesScreenPorts }) {
  const [readings] = useState(() => newReadings(ports));
  const { intakesReading, notificationsReading, salesReading, targetKindsReading } = readings;
  const intakes = useRecordReading(intakesReading);
  const notifications = useRecordReading(notificationsReading);
  const areAttentionsKnown = [intakes, notifications].every(
    ({ notice, record }) => record || notice,
  );
  const rereadFrameCounts = useFrameCountReread();
  const reread = useCallback(async () => {
    await Promise.all(Object.values(readings).map((reading) => reading.reread()));
  }, [readings]);
  useScreenRereadTrigger(ports.rereadTriggers, ScreenRereadTriggerKind.NOTIFICATIONS, reread);
  // The end of a trade brings no notification, and a browser has no executor to trigger a reread.
  useRepeatedReread(reread, REREADING_MILLISECONDS);
  useRereadOnScreenReturn(reread);
  // What is answered in one section changes the other one.
  const rereadAfterAnswer = () => {
    void reread();
    rereadFrameCounts();
  };
  return (
    <EventGroupColumn>
      {areAttentionsKnown && (
        <SaleAttentionSection
          ports={ports}
          intakes={intakes}
          notifications={notifications}
          intakesReading={intakesReading}
          onReread={() => Promise.all([intakesReading.reread(), notificationsReading.reread()])}
          onAnswerClosed={rereadAfterAnswer}
        />
      )}
      <SoldSalesSection
        ports={ports}
        reading={salesReading}
        targetKindsReading={targetKindsReading}
        // Sales that wait for the seller come first: drawn later, they would push these lines down.
        isHeld={!areAttentionsKnown}
        onReturnSheetClosed={rereadAfterAnswer}
      />
    </EventGroupColumn>
  );
}

function newReadings({
  messageThreadTargetKindsPort,
  notificationPorts,
  serverPort,
}: SalesScreenPorts) {
  const targetKindsReading: TargetKindsReading = new RecordReading(async () => {
    const targetKinds = await messageThreadTargetKindsPort?.readMessageThreadTargetKinds();
    return { isRead: true, record: targetKinds ?? targetKindsReading.latest().record ?? [] };
  });
  return {
    targetKindsReading,
    intakesReading: newSalesReading(serverPort.readSaleIntakesAwaitingAnswer),
    notificationsReading: newSalesReading(async () =>
      notificationPorts
        ? readSaleAttentionNotifications(notificationPorts.serverPort)
        : {
            kind: ServerAnswerKind.DONE,
            doneBody: { notifications: [], isCutShort: false },
          },
    ),
    salesReading: newSalesReading(serverPort.readSales),
  };
}
