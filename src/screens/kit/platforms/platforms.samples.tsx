import { useState } from 'react';
import {
  type PlatformChoice,
  PlatformChoiceLineActionKind,
  PlatformChoiceListShape,
  PlatformChoiceStatusTone,
} from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import {
  PLATFORM_MARK_LEGEND_LINES,
  PlatformMarkCorner,
  PlatformMarkFrame,
  PlatformMarkPictureTone,
  platformMarkLookOf,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { MoreOperationsMenu } from '#screens/kit/operations/MoreOperationsMenu.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { PlatformChoiceChips } from './PlatformChoiceChips.tsx';
import { PlatformChoiceLine, PlatformChoiceLineList } from './PlatformChoiceLine.tsx';
import { PlatformChip, PlatformLogo } from './PlatformLogo.tsx';
import { PlatformMark, PlatformMarkList, PlatformMarkSize } from './PlatformMark.tsx';
import { PlatformMarkLegend, PlatformMarkLegendOpening } from './PlatformMarkLegend.tsx';

const MERCARI = platformOf('MERCARI', 'メルカリ', 1);
const SHOPS = platformOf('MERCARI_SHOPS', 'メルカリShops', 2);
const RAKUMA = platformOf('RAKUMA', 'ラクマ', 3);
const FURIMA = platformOf('YAHOO_FURIMA', 'Yahoo!フリマ', 4);
const AUCTION = platformOf('YAHOO_AUCTION', 'Yahoo!オークション', 5);
const EBAY = platformOf('EBAY', 'eBay', 6);
/** Has no picture. */
const NEW_MARKET = platformOf('NEW_MARKET', 'ハンドメイド作品と古道具の小さなマーケット', 7);
const PLATFORMS = [MERCARI, SHOPS, RAKUMA, FURIMA, AUCTION, EBAY, NEW_MARKET];

export const samples = declareScreenSamples('platforms', 'フリマの印と選択', [
  sampleScene(StandardSampleScene.EMPTY, '印の見方', () => <OpenLegend />),
  sampleScene(StandardSampleScene.TYPICAL, '印・札・出品先', () => (
    <div className="flex flex-col gap-6">
      <MarkTable />
      <div className="grid gap-6 @pane/screen:grid-cols-2">
        <Destinations shape={PlatformChoiceListShape.FRAMED} />
        <Destinations shape={PlatformChoiceListShape.LINED} />
      </div>
      <ChoiceChips />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '選べない・長い名前・絵のないフリマ', () => <Edges />),
]);

function OpenLegend() {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <>
      <PlatformMarkLegendOpening samplePlatform={MERCARI} />
      <PlatformMarkLegend isOpen={isOpen} onOpenChange={setIsOpen} samplePlatform={MERCARI} />
    </>
  );
}

function MarkTable() {
  return (
    <div className={`${surfaceClass} flex flex-col gap-3 p-4`}>
      {PLATFORM_MARK_LEGEND_LINES.map(({ sampleFacts, title }) => (
        <div key={title} className="flex flex-wrap items-center gap-x-4 gap-y-1">
          <PlatformMarkList listLabel={`${title}のフリマ`}>
            {PLATFORMS.map((platform) => (
              <PlatformMark
                key={platform.platformCode}
                platform={platform}
                look={platformMarkLookOf(sampleFacts)}
                stateText={title}
                size={PlatformMarkSize.ROW}
              />
            ))}
          </PlatformMarkList>
          <span className="text-xs text-ink-faint">{title}</span>
        </div>
      ))}
    </div>
  );
}

function Destinations({ shape }: { readonly shape: PlatformChoiceListShape }) {
  const [chosenCodes, setChosenCodes] = useState<readonly string[]>(['MERCARI', 'RAKUMA']);
  const lineOf = (platform: NamedPlatform) => ({
    choice: { platform, isChosen: chosenCodes.includes(platform.platformCode) },
    onChosenChange: (isChosen: boolean) =>
      setChosenCodes((codes) =>
        isChosen
          ? [...codes, platform.platformCode]
          : codes.filter((code) => code !== platform.platformCode),
      ),
  });
  const detailOf = ({ platformName }: NamedPlatform) => ({
    accessibleName: `${platformName}の出品設定を開く`,
    onOpen: () => {},
  });
  return (
    <PlatformChoiceLineList groupLabel="出品先" shape={shape}>
      <PlatformChoiceLine
        {...lineOf(MERCARI)}
        detailOpening={detailOf(MERCARI)}
        statusText="販売中・¥4,800"
        statusTone={PlatformChoiceStatusTone.ON_SALE}
        lineAction={{ kind: PlatformChoiceLineActionKind.OPEN_PRODUCT_PAGE, onAct: () => {} }}
      />
      <PlatformChoiceLine
        {...lineOf(RAKUMA)}
        detailOpening={detailOf(RAKUMA)}
        statusText="カテゴリを選んでください"
        statusTone={PlatformChoiceStatusTone.ATTENTION}
      />
      <PlatformChoiceLine
        {...lineOf(FURIMA)}
        statusText="ログインが切れています"
        statusTone={PlatformChoiceStatusTone.DANGER}
        lineAction={{ kind: PlatformChoiceLineActionKind.LOG_IN, onAct: () => {} }}
      />
      <PlatformChoiceLine
        choice={{ platform: AUCTION, isChosen: false }}
        onChosenChange={null}
        isCheckboxColumnReserved
        statusText="取引中"
        lineMenu={
          <MoreOperationsMenu
            title="Yahoo!オークションの操作"
            operations={[{ label: '取引を開く', onSelect: () => {} }]}
          />
        }
      />
    </PlatformChoiceLineList>
  );
}

function ChoiceChips({
  reasonByCode = {},
  isDisabled,
}: {
  readonly reasonByCode?: Readonly<Record<string, string>>;
  readonly isDisabled?: boolean;
}) {
  const [chosenCodes, setChosenCodes] = useState<readonly string[]>(['MERCARI', 'YAHOO_FURIMA']);
  return (
    <PlatformChoiceChips
      groupLabel="対象のフリマ"
      choices={PLATFORMS.slice(0, 6).map(
        (platform): PlatformChoice => ({
          platform,
          isChosen: chosenCodes.includes(platform.platformCode),
          unavailableReason: reasonByCode[platform.platformCode],
        }),
      )}
      onChosenChange={(code, isChosen) =>
        setChosenCodes((codes) =>
          isChosen ? [...codes, code] : codes.filter((one) => one !== code),
        )
      }
      choicePresets={[
        {
          label: 'すべて選ぶ',
          onApply: () => setChosenCodes(PLATFORMS.map((one) => one.platformCode)),
        },
        { label: '選択を外す', onApply: () => setChosenCodes([]) },
      ]}
      isDisabled={isDisabled}
    />
  );
}

function Edges() {
  const loginNeeded = {
    frame: PlatformMarkFrame.LOGIN_NEEDED,
    corner: PlatformMarkCorner.LOGIN,
    pictureTone: PlatformMarkPictureTone.GRAY,
  };
  return (
    <div className="flex flex-col gap-6">
      <div className="flex flex-wrap items-center gap-4">
        {Object.values(PlatformMarkSize).map((size) => (
          <PlatformMarkList key={size} listLabel={`大きさ ${size}`}>
            {[SHOPS, NEW_MARKET].map((platform) => (
              <PlatformMark
                key={platform.platformCode}
                platform={platform}
                look={loginNeeded}
                stateText="ログインが必要"
                size={size}
              />
            ))}
          </PlatformMarkList>
        ))}
        <PlatformLogo platform={NEW_MARKET} />
        <PlatformChip platform={NEW_MARKET} />
      </div>
      {Object.values(PlatformChoiceListShape).map((shape) => (
        <PlatformChoiceLineList key={shape} groupLabel={`出品先 ${shape}`} shape={shape}>
          <PlatformChoiceLine
            choice={{
              platform: NEW_MARKET,
              isChosen: true,
              unavailableReason:
                'ほかのパソコンで出品しているため、ここでは変えられません。メイン PC の Selvio で変えてください。',
            }}
            onChosenChange={() => {}}
            statusText="出品に失敗しました。商品の説明に使えない文字が入っています。"
            statusTone={PlatformChoiceStatusTone.DANGER}
            lineAction={{ kind: PlatformChoiceLineActionKind.LOG_IN, onAct: () => {} }}
          />
          <PlatformChoiceLine
            choice={{ platform: MERCARI, isChosen: false }}
            onChosenChange={null}
            detailOpening={{ accessibleName: 'メルカリの出品設定を開く', onOpen: () => {} }}
            platformMark={
              <PlatformMark platform={MERCARI} look={loginNeeded} stateText="ログインが必要" />
            }
          />
        </PlatformChoiceLineList>
      ))}
      <ChoiceChips
        reasonByCode={{
          RAKUMA: '商品に写真がありません。',
          MERCARI: '取引中の商品は変えられません。',
        }}
      />
      <ChoiceChips isDisabled />
    </div>
  );
}

function platformOf(
  platformCode: string,
  platformName: string,
  displayOrder: number,
): NamedPlatform {
  return { platformCode, platformName, displayOrder };
}
