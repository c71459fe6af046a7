import { useState } from 'react';
import type { TaxCsvFieldRefusal } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  JournalLineRole,
  TaxCsvNameKind,
  TaxCsvSettingField,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import type { TaxCsvSettingPort } from '#screens/server/accounting/taxCsvSettingServer.ts';
import {
  createSampleTaxCsvPort,
  SAMPLE_PLATFORMS,
  sampleLine,
  sampleTaxCsvSettings,
} from './sampleTaxCsvSettings.ts';
import { TaxCsvSettingWindow } from './TaxCsvSettingWindow.tsx';
import { newTaxCsvSettingsReading } from './useTaxCsvSettings.ts';

const { SALES, FEE, SHIPPING, DONATION, RECEIVABLE, PAYOUT_FEE } = JournalLineRole;
const { SUB_ACCOUNT, DEPARTMENT, TAG } = TaxCsvNameKind;

export const samples = declareScreenSamples('tax-csv', 'CSV の科目と摘要', [
  sampleScene(StandardSampleScene.EMPTY, '読み込めない', () => (
    <OpenedWindow
      server={{
        ...createSampleTaxCsvPort(sampleTaxCsvSettings()),
        readTaxCsvSettings: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
      }}
    />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '既定の形式の一覧', () => (
    <OpenedWindow server={createSampleTaxCsvPort(sampleTaxCsvSettings())} />
  )),
  sampleScene('line', '売上の行', () => (
    <OpenedWindow server={createSampleTaxCsvPort(MANY_NAMES)} openingJournalLineRole={SALES} />
  )),
  sampleScene('payout-fee', '振込手数料の行', () => (
    <OpenedWindow
      server={createSampleTaxCsvPort(sampleTaxCsvSettings())}
      openingJournalLineRole={PAYOUT_FEE}
    />
  )),
  sampleScene(StandardSampleScene.EDGE, '長い名前と断られた科目', () => (
    <OpenedWindow
      server={createSampleTaxCsvPort(MANY_NAMES)}
      openingJournalLineRole={FEE}
      openingFieldRefusal={{
        journalLineRole: FEE,
        settingField: TaxCsvSettingField.LEDGER_ACCOUNT_NAME,
        nameKind: null,
        notice: {
          text: 'マネーフォワードの勘定科目は 40 字までです。',
          errorNumber: 'E-ACCOUNTING-209',
        },
      }}
    />
  )),
]);

const MANY_NAMES = sampleTaxCsvSettings({
  taxSoftware: TaxSoftware.MONEY_FORWARD,
  isCustomized: true,
  nameKinds: [SUB_ACCOUNT, DEPARTMENT, TAG],
  registeredNames: [
    { nameKind: SUB_ACCOUNT, name: '古着', journalLineRolesInUse: [RECEIVABLE, SALES] },
    { nameKind: SUB_ACCOUNT, name: '輸入雑貨', journalLineRolesInUse: [] },
    { nameKind: DEPARTMENT, name: 'ネット販売', journalLineRolesInUse: [SALES] },
  ],
  lines: [
    sampleLine(SALES, '売上高', {
      subAccountTemplate: '古着',
      nameChoices: [{ nameKind: DEPARTMENT, name: 'ネット販売' }],
    }),
    sampleLine(FEE, 'フリマとオークションの販売手数料と決済手数料', {
      subAccountTemplate: '{{platform_name}}',
      descriptionTemplate:
        'フリマで売れた商品から差し引かれた販売手数料として計上 {{platform_name}} {{product_name}} {{sale_reference_id}} {{sku_code}}',
    }),
    sampleLine(SHIPPING, '荷造運賃', { isOutput: false }),
    sampleLine(DONATION, '事業主貸', { isOutput: false }),
  ],
});

function OpenedWindow({
  server,
  openingJournalLineRole = null,
  openingFieldRefusal,
}: {
  readonly server: TaxCsvSettingPort;
  readonly openingJournalLineRole?: JournalLineRole | null;
  readonly openingFieldRefusal?: TaxCsvFieldRefusal;
}) {
  const [reading] = useState(() => newTaxCsvSettingsReading(server));
  const [isOpen, setIsOpen] = useState(true);
  return (
    <>
      <button
        type="button"
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        onClick={() => setIsOpen(true)}
      >
        科目と摘要
      </button>
      {isOpen && (
        <TaxCsvSettingWindow
          openingJournalLineRole={openingJournalLineRole}
          openingFieldRefusal={openingFieldRefusal}
          server={server}
          reading={reading}
          selectedPlatforms={SAMPLE_PLATFORMS}
          includesPayoutFeesInAccounting={false}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  );
}
