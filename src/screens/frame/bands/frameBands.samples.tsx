import type { RunningBulkOperation } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { FrameBands } from './FrameBands.tsx';
import { SAMPLE_RELISTING } from './sampleRelisting.ts';
import type { FrameBandsPorts } from './useFrameBands.ts';

const RELISTING = {
  ...SAMPLE_RELISTING,
  totalItemCount: 120,
  decidedItemCount: 45,
  pendingItemCount: 75,
};
const STOPPED_MAIN_PC = {
  deviceId: 'other',
  deviceName: 'Windows（3f9a）',
  lastContactedAt: new Date(Date.now() - 3 * 3_600_000),
  isStopped: true,
};

export const samples = declareScreenSamples('frame-bands', '枠の帯', [
  sampleScene(StandardSampleScene.EMPTY, '知らせることがない', () => bandsWith([])),
  sampleScene(StandardSampleScene.TYPICAL, '一括が進んでいる', () => bandsWith([RELISTING])),
  sampleScene(StandardSampleScene.EDGE, 'メイン PC が止まり、一括が答えを待つ', () =>
    bandsWith(
      [RELISTING, { ...RELISTING, bulkOperationId: '10', isAwaitingResumeAnswer: true }],
      STOPPED_MAIN_PC,
    ),
  ),
]);

function bandsWith(
  running: readonly RunningBulkOperation[],
  operatingDevice: typeof STOPPED_MAIN_PC | null = null,
) {
  const ports: FrameBandsPorts = {
    serverPort: createScriptedScreenPort<FrameBandsPorts['serverPort']>({
      readPlatformOperatingDevice: async () => ({
        kind: ServerAnswerKind.DONE,
        doneBody: operatingDevice,
      }),
      readRunningBulkOperations: async () => ({
        kind: ServerAnswerKind.DONE,
        doneBody: [...running],
      }),
    }),
    thisDeviceId: 'this',
    clock: { now: () => new Date() },
    persistentJobFailures: {
      onPersistentJobFailure: (listener) => {
        if (operatingDevice) listener({ errorNumber: 'E-JOB-101' });
        return () => {};
      },
    },
    mercariProfileRecreations: {
      onMercariChromeEvent: (listener) => {
        if (operatingDevice) listener({ type: 'profile-rotated' });
        return () => {};
      },
    },
  };
  return (
    <div className="flex min-h-96 flex-col border border-line">
      <FrameBands ports={ports} historyPath="/screens/bulk-history">
        <p className="flex-1 p-4 text-ink-faint">画面</p>
      </FrameBands>
    </div>
  );
}
