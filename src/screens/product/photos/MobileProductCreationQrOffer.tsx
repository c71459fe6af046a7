import { SmartphoneIcon } from 'lucide-react';
import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  buttonLinkClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { MobileLoginQrWindow } from '#screens/kit/windows/MobileLoginQrWindow.tsx';
import type { ProductListReadingPort } from '#screens/server/productList/productListServer.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { productContentNoticeOfFailedAnswer } from '../fields/contentSavingAnswers.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  canOfferMobilePhotoUpload,
  createdProductCountOf,
  EVERY_PRODUCT_COUNT_PAGING,
  EVERY_PRODUCT_COUNT_QUERY,
  PRODUCT_COUNT_NOT_READ,
  type ProductCountReading,
  productCountReadingAfter,
} from './mobileQr.ts';

const OFFER_LABEL = 'スマホで写真を上げる';

export const MOBILE_PRODUCT_CREATION_QR_WINDOW_WORDS = {
  title: OFFER_LABEL,
  description:
    'QR コードをスマホで読み取ると、写真を上げて商品を作れる画面が開きます。QR コードはログインの代わりになるので、ほかの人に見せないでください。',
  footnote: 'スマホで作った商品は商品一覧に出ます。完了したら閉じてください。',
};

export type MobileProductCreationInputs = {
  readonly ports: Pick<ListingScreenPorts, 'productDetailServerPort' | 'productListReadingPort'>;
  readonly onOpenProductList: () => void;
};

/** Nothing where the phone can't be offered. */
export function MobileProductCreationQrOffer(inputs: MobileProductCreationInputs) {
  const { hostKind } = useScreenHost();
  const [isOpen, setIsOpen] = useState(false);
  if (!canOfferMobilePhotoUpload(hostKind)) return null;
  return (
    <>
      <button
        type="button"
        onClick={() => setIsOpen(true)}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        <SmartphoneIcon aria-hidden="true" />
        {OFFER_LABEL}
      </button>
      {isOpen && <MobileProductCreationQrWindow {...inputs} onClose={() => setIsOpen(false)} />}
    </>
  );
}

export function MobileProductCreationQrWindow({
  ports: { productDetailServerPort, productListReadingPort },
  onOpenProductList,
  onClose,
}: MobileProductCreationInputs & { readonly onClose: () => void }) {
  const [reading] = useState(() => productCountRecordOf(productListReadingPort));
  const createdProductCount = createdProductCountOf(useRecordReading(reading).record);
  return (
    <MobileLoginQrWindow
      words={MOBILE_PRODUCT_CREATION_QR_WINDOW_WORDS}
      issueQr={async () =>
        productDetailServerPort?.issueMobileProductCreationQr() ?? {
          kind: ServerAnswerKind.NOT_REACHED,
        }
      }
      noticeOfFailure={productContentNoticeOfFailedAnswer}
      onRereadWhileOpen={reading.reread}
      onClose={onClose}
    >
      {createdProductCount > 0 && (
        <CreatedProductsResultLine
          createdProductCount={createdProductCount}
          onOpenProductList={onOpenProductList}
        />
      )}
    </MobileLoginQrWindow>
  );
}

export function CreatedProductsResultLine({
  createdProductCount,
  onOpenProductList,
}: {
  readonly createdProductCount: number;
  readonly onOpenProductList: () => void;
}) {
  return (
    <div className="flex flex-wrap items-center justify-center gap-x-2">
      <p role="status" className="font-medium text-success tabular-nums">
        {createdProductCount} 件の商品を作りました
      </p>
      <button type="button" onClick={onOpenProductList} className={buttonLinkClass}>
        商品一覧を開く
      </button>
    </div>
  );
}

/** The phone tells nothing itself: what it made is told by the count of all products. */
function productCountRecordOf(
  port: ProductListReadingPort | undefined,
): RecordReading<ProductCountReading> {
  const reading: RecordReading<ProductCountReading> = new RecordReading(async () => {
    const answer = (await port?.readProductList(
      EVERY_PRODUCT_COUNT_QUERY,
      EVERY_PRODUCT_COUNT_PAGING,
      ScreenOperation.READ_MOBILE_CREATED_PRODUCT_COUNT,
    )) ?? { kind: ServerAnswerKind.NOT_REACHED };
    if (answer.kind !== ServerAnswerKind.DONE) {
      return { isRead: false, notice: noticeOfFailedAnswer(answer) };
    }
    const previous = reading.latest().record ?? PRODUCT_COUNT_NOT_READ;
    return { isRead: true, record: productCountReadingAfter(previous, answer.doneBody.totalCount) };
  });
  return reading;
}
