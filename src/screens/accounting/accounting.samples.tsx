import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { AccountingScreenPage } from './AccountingScreenPage.tsx';
import {
  EDGE_ACCOUNTING_BODY,
  EMPTY_ACCOUNTING_BODY,
  FAILED_IMPORT_STATUSES,
  sampleAccountingPorts,
} from './sampleAccountingScreen.ts';

export const samples = declareScreenSamples('accounting-screen', '会計', [
  sampleScene(StandardSampleScene.EMPTY, 'まだ明細が無い', () => (
    <AccountingScreenPage ports={sampleAccountingPorts(EMPTY_ACCOUNTING_BODY)} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '今月の売上', () => (
    <AccountingScreenPage ports={sampleAccountingPorts()} />
  )),
  sampleScene(StandardSampleScene.EDGE, '2 つの通貨・取消・取り込めなかったフリマ', () => (
    <AccountingScreenPage
      ports={sampleAccountingPorts(EDGE_ACCOUNTING_BODY, {
        importPort: {
          requestSettlementImportNow: async () => {},
          readSettlementImportStatuses: async () => FAILED_IMPORT_STATUSES,
        },
      })}
    />
  )),
]);
