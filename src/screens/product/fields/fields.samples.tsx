import { useState } from 'react';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ImageSelectionPicker } from './ImageSelectionPicker.tsx';
import { toggleSelectedImage } from './imageSelection.ts';
import { OverrideFieldList } from './OverrideFieldList.tsx';
import { ChangeSellerDefaultsLink, SetSellerDefaultsLink } from './SettingsOpeningLink.tsx';
import { TextLengthCount, TextLengthGuideLine } from './TextLengthGuideLine.tsx';
import { GuidedTextKind, textLengthGuideOf } from './textLengthGuide.ts';

const images = Object.values(SAMPLE_PHOTOS).map((signedUrl, index) => ({
  productImageId: index + 1,
  path: `${index + 1}`,
  signedUrl,
}));

const way = { destinationPath: '/screens/settings/platforms', returnPath: '/screens/listing/1' };

function GuidedTitle({ text }: { readonly text: string }) {
  const guide = textLengthGuideOf(GuidedTextKind.TITLE, text, 130, [
    { platformName: 'ラクマ', maxLength: 40 },
  ]);
  return (
    <div className="flex flex-col gap-1">
      <p className="flex gap-2 text-sm">
        <span className="min-w-0 flex-1 wrap-anywhere">{text}</span>
        <TextLengthCount guide={guide} />
      </p>
      <TextLengthGuideLine guide={guide} id={`guide-${text.length}`} />
    </div>
  );
}

function PickedImages({ limit }: { readonly limit: number }) {
  const [selectedIds, setSelectedIds] = useState<readonly number[]>([2, 1]);
  return (
    <ImageSelectionPicker
      images={images}
      selectedImageIds={selectedIds}
      selectionLimit={limit}
      onPressImage={(id) => setSelectedIds(toggleSelectedImage(selectedIds, id, limit))}
    />
  );
}

function Overrides({ savedOverrideText }: { readonly savedOverrideText: string | null }) {
  return (
    <OverrideFieldList
      heading="このフリマだけのタイトル・説明"
      overrideTargets={[
        {
          targetId: 'title',
          label: 'ラクマだけのタイトル',
          savedOverrideText,
          inheritedText: 'デニムジャケット M',
        },
      ]}
      onSave={() => {}}
    />
  );
}

export const samples = declareScreenSamples('product-fields', '商品の画面の欄', [
  sampleScene(StandardSampleScene.EMPTY, '上書きなし', () => (
    <div className="flex flex-col gap-4">
      <Overrides savedOverrideText={null} />
      <SetSellerDefaultsLink way={way} />
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '送る写真と上書き', () => (
    <div className="flex flex-col gap-4">
      <GuidedTitle text="デニムジャケット M" />
      <PickedImages limit={10} />
      <Overrides savedOverrideText="デニムジャケット" />
      <ChangeSellerDefaultsLink
        way={way}
        destinationText="設定の「フリマとアカウント」のラクマを開きます"
        wideExplanationText="（既定）の付いた値は、設定の画面のこのフリマの既定を使います。"
      />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '上限を超えた長さと枚数', () => (
    <div className="flex flex-col gap-4">
      <GuidedTitle text={'デニムジャケット'.repeat(6)} />
      <GuidedTitle text={'デニムジャケット'.repeat(17)} />
      <PickedImages limit={2} />
    </div>
  )),
]);
