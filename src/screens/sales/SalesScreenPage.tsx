import { useCallback, useState } from 'react';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { EventGroupColumn } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { useFrameCountReread } from '#screens/navigation/rereads/frameCountReread.ts';
import {
  useRereadOnScreenReturn,
  useScreenRereadTrigger,
} from '#screens/navigation/rereads/screenRereads.ts';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import { createSalesScreenPorts } from './createSalesScreenPorts.ts';
import { SaleAttentionSection } from './SaleAttentionSection.tsx';
import { SoldSalesSection } from './SoldSalesSection.tsx';
import { readSaleAttentionNotifications } from './saleAttentionNotifications.ts';
import { newSalesReading } from './salesReading.ts';
import type { SalesScreenPorts } from './salesScreenPorts.ts';

/** What was sold where, after the sales that wait for the seller. */
export function SalesScreenPage({ ports }: { readonly ports?: SalesScreenPorts }) {
  return (
    <ScreenWithPorts ports={ports} createPorts={createSalesScreenPorts}>
      {(usedPorts) => <SalesScreen ports={usedPorts} />}
    </ScreenWithPorts>
  );
}

function SalesScreen({ ports }: { readonly ports: SalesScreenPorts }) {
  const [{ intakesReading, notificationsReading, salesReading }] = useState(() =>
    newReadings(ports),
  );
  const rereadFrameCounts = useFrameCountReread();
  const reread = useCallback(() => {
    for (const reading of [intakesReading, notificationsReading, salesReading]) {
      void reading.reread();
    }
  }, [intakesReading, notificationsReading, salesReading]);
  useScreenRereadTrigger(ports.rereadTriggers, ScreenRereadTriggerKind.NOTIFICATIONS, reread);
  // In a browser nothing triggers.
  useRereadOnScreenReturn(reread);
  // What is answered in one section changes the other one.
  const rereadAfterAnswer = () => {
    reread();
    rereadFrameCounts();
  };
  return (
    <EventGroupColumn width="wide">
      <SaleAttentionSection
        ports={ports}
        intakesReading={intakesReading}
        notificationsReading={notificationsReading}
        onAnswerClosed={rereadAfterAnswer}
      />
      <SoldSalesSection
        ports={ports}
        reading={salesReading}
        onReturnSheetClosed={rereadAfterAnswer}
      />
    </EventGroupColumn>
  );
}

function newReadings({ notificationPorts, serverPort }: SalesScreenPorts) {
  return {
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
