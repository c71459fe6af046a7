import { useState } from 'react';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { MobileLoginQrWindow } from '#screens/kit/windows/MobileLoginQrWindow.tsx';
import { productContentNoticeOfFailedAnswer } from '../fields/contentSavingAnswers.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { addedPhotoCountOf } from './mobileQr.ts';

export const MOBILE_PHOTO_UPLOAD_LABEL = 'スマホで写真を追加';

const WORDS = {
  title: MOBILE_PHOTO_UPLOAD_LABEL,
  description:
    'QR コードをスマホで読み取ると、この商品に写真を追加できる画面が開きます。QR コードはログインの代わりになるので、ほかの人に見せないでください。',
  footnote: '追加した写真はこの画面に自動で反映されます。完了したら閉じてください。',
};

export type MobilePhotoUploadQrWindowInputs = {
  readonly ports: Pick<ListingScreenPorts, 'productDetailServerPort'>;
  readonly productId: number;
  readonly imageCount: number;
  /** Reads the product again, which may give another count. */
  readonly onImagesChanged: () => unknown;
  readonly onClose: () => void;
};

/** Photos taken with the phone go straight into one product. */
export function MobilePhotoUploadQrWindow({
  ports: { productDetailServerPort },
  productId,
  imageCount,
  onImagesChanged,
  onClose,
}: MobilePhotoUploadQrWindowInputs) {
  const [imageCountAtOpening] = useState(imageCount);
  const addedCount = addedPhotoCountOf(imageCountAtOpening, imageCount);
  return (
    <MobileLoginQrWindow
      words={WORDS}
      issueQr={async () =>
        productDetailServerPort?.issueMobilePhotoUploadQr(productId) ?? {
          kind: ServerAnswerKind.NOT_REACHED,
        }
      }
      noticeOfFailure={productContentNoticeOfFailedAnswer}
      onRereadWhileOpen={onImagesChanged}
      onClose={onClose}
    >
      {addedCount > 0 && (
        <p role="status" className="font-medium text-success tabular-nums">
          {addedCount} 枚追加しました
        </p>
      )}
    </MobileLoginQrWindow>
  );
}
