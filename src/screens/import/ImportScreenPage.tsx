import { useCallback } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { PageHead } from '#screens/kit/layouts/PageHead.tsx';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useScreenReading } from '#screens/listingLinks/useScreenReading.ts';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { IMPORT_SCREEN_TITLE, ImportScreenBody } from './ImportScreenBody.tsx';
import { createImportScreenPorts, type ImportScreenPorts } from './importScreenPorts.ts';
import type { ImportInitialView } from './useImportScreen.ts';

/** Brings what already stands on the marketplaces into the catalogue. */
export function ImportScreenPage({
  ports,
  initialView,
}: {
  readonly ports?: ImportScreenPorts;
  readonly initialView?: ImportInitialView;
}) {
  return (
    <ScreenWithPorts ports={ports} createPorts={createImportScreenPorts}>
      {(usedPorts) => <ImportScreen ports={usedPorts} initialView={initialView} />}
    </ScreenWithPorts>
  );
}

function ImportScreen({
  ports,
  initialView,
}: {
  readonly ports: ImportScreenPorts;
  readonly initialView: ImportInitialView | undefined;
}) {
  const { serverPort } = ports;
  const readSetup = useCallback(
    () => serverPort.readImportScreenSetup(ScreenOperation.OPEN_IMPORT_SCREEN),
    [serverPort],
  );
  const setup = useScreenReading(readSetup);
  const traits = useScreenReading(serverPort.readPlatformTraits);
  if (setup.record) {
    return (
      <ImportScreenBody
        ports={ports}
        setup={setup.record}
        traits={traits.record}
        onRereadTraits={traits.reread}
        initialView={initialView}
      />
    );
  }
  return (
    <div className="flex flex-col gap-3 px-4 pt-3 pb-2">
      <PageHead title={IMPORT_SCREEN_TITLE} />
      {setup.notice ? (
        <ReadingFailure
          notice={setup.notice}
          onReread={() => Promise.all([setup.reread(), traits.reread()])}
        />
      ) : (
        <ReadingCard text="読み込み中…" />
      )}
    </div>
  );
}
