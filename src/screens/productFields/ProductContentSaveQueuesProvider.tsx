import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { toast } from 'sonner';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { trashedProductGuideOf } from '#screens/catalogue/product/trashedProductGuide.ts';
import {
  type SavingFailureAfterLeavingNotice,
  savingFailureAfterLeavingNoticeOf,
} from '#screens/catalogue/saving/productInputSaving.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import { useConfirmedLeaving } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { useProductScreenOpening } from '#screens/navigation/useProductScreenOpening.tsx';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import { productReadingAnswerOf, type ReadProduct } from './productReading.ts';
import { productFieldFocusOf, productRecordIdOf } from './productSavingPlaces.ts';

/** Gives what takes the notice back. */
type ShowSavingFailure = (notice: SavingFailureAfterLeavingNotice) => Removal;

type OpenProduct = (productId: number) => void;

const HandedDownShowing = createContext<ShowSavingFailure>((notice) => showSavingFailure(notice));
const HandedDownOpening = createContext<OpenProduct | null>(null);

/**
 * Stands around all framed screens: what was typed into a product is still saved when the seller has gone
 * on, and a failure then leads back to the product.
 */
export function ProductContentSaveQueuesProvider({ children }: { readonly children: ReactNode }) {
  const leave = useConfirmedLeaving();
  const openProductScreen = useProductScreenOpening();
  // The notice stays until it is closed; by then the seller may stand on another screen.
  const latestOpening = useLatestValue((productId: number) =>
    leave(() => openProductScreen(productId)),
  );
  const [openProduct] = useState<OpenProduct>(
    () => (productId: number) => latestOpening.current(productId),
  );
  const [show] = useState<ShowSavingFailure>(
    () => (notice: SavingFailureAfterLeavingNotice) =>
      showSavingFailure(notice, () => openProduct(notice.productId)),
  );
  return (
    <HandedDownOpening value={openProduct}>
      <HandedDownShowing value={show}>{children}</HandedDownShowing>
    </HandedDownOpening>
  );
}

/**
 * Opens a product once the seller has agreed to leave unsaved work, also from a notice that outlives its
 * screen. Null outside the framed screens.
 */
export function useLastingProductOpening(): OpenProduct | null {
  return useContext(HandedDownOpening);
}

export type ProductRecord = {
  readonly productId: number;
  readonly reading: RecordReading<ReadProduct>;
  /** What is typed into the product. */
  readonly account: SavingAccount;
};

type ProductReadingPort = Pick<ListingScreenServerPort, 'readProduct'>;

/** `productId` stays the same: the product's page has it as its key. */
export function useProductRecord(productId: number, serverPort: ProductReadingPort): ProductRecord {
  const recordOf = useProductRecordMaking(serverPort);
  const [record] = useState(() => recordOf(productId));
  useEffect(() => record.open(), [record]);
  return record;
}

/** The products stay the same for as long as their view is open. */
export function useProductRecords(
  productIds: readonly number[],
  serverPort: ProductReadingPort,
): readonly ProductRecord[] {
  const recordOf = useProductRecordMaking(serverPort);
  const [records] = useState(() => productIds.map(recordOf));
  useEffect(() => {
    const closings = records.map(({ open }) => open());
    return () => {
      for (const close of closings) close();
    };
  }, [records]);
  return records;
}

/**
 * Reads products that the seller may open next, each with its first photo: then they stand there at once.
 * One that she has just left is among them, with what is still being saved.
 */
export function useProductsReadAhead(
  productIds: readonly number[],
  serverPort: ProductReadingPort,
): void {
  const recordOf = useLatestValue(useProductRecordMaking(serverPort));
  const idsText = productIds.join();
  useEffect(() => {
    const ids = idsText === '' ? [] : idsText.split(',').map(Number);
    const lettingGo = ids.map((productId) => recordOf.current(productId).readAhead());
    return () => {
      for (const letGo of lettingGo) letGo();
    };
  }, [idsText, recordOf]);
}

function useProductRecordMaking(serverPort: ProductReadingPort) {
  const accounts = useSavingAccounts();
  const show = useContext(HandedDownShowing);
  return (productId: number): ProductRecord & Record<'open' | 'readAhead', () => Removal> => {
    const recordId = productRecordIdOf(productId);
    const record = accounts.recordOf(recordId, () => {
      const reading = productRecordReadingOf(productId, serverPort);
      const takeBacks: Removal[] = [];
      return {
        kept: reading,
        isRecordAs: async (isExpected) => {
          await reading.reread();
          const { record, notice } = reading.latest();
          // The cast holds: what is expected in this account is about its product.
          return notice === null && !!record?.product && isExpected(record.product as never);
        },
        tellUnsaved: (fieldId, notice) => {
          const { record } = reading.latest();
          const productName = record?.product?.name ?? '';
          const failureNotice = notice ?? (record && reasonAgainstSavingOf(record));
          const isOperation = fieldId === '';
          const takeBack = show(
            savingFailureAfterLeavingNoticeOf({
              productId,
              productName,
              isOperation,
              failureNotice,
            }),
          );
          // Typing once more doesn't make up for a failed operation, so its notice stays.
          if (!isOperation) takeBacks.push(takeBack);
        },
        takeBackUnsaved: () => {
          for (const takeBack of takeBacks.splice(0)) takeBack();
        },
      };
    });
    return {
      productId,
      reading: record.kept,
      account: record.account,
      open: () => {
        const stopListening = record.kept.listenForChange(() => {
          const product = record.kept.latest().record?.product;
          if (!product) return;
          // Texts of fields that are gone can't be mended, and would hold the product's listing.
          record.account.dropTextsOf((fieldId) => productFieldFocusOf(fieldId, product) === null);
        });
        const close = accounts.open(recordId, record);
        return () => {
          stopListening();
          close();
        };
      },
      readAhead: () => {
        const { account, kept: reading } = record;
        const letGo = accounts.hold(recordId, record);
        const stopListening = account.listenForSaveEnd(reading.reread);
        const photo = new Image();
        const read = async () => {
          await reading.reread();
          const { record: readProduct } = reading.latest();
          // Kept, the failed reading would be what the page begins with.
          if (readProduct === null) letGo();
          photo.src = readProduct?.product?.images[0]?.signedUrl ?? '';
        };
        if (reading.latest().record === null) void read();
        return () => {
          stopListening();
          letGo();
        };
      },
    };
  };
}

/** Another window may have put the product into the trash. Null where nothing speaks against it. */
function reasonAgainstSavingOf({ product, absenceNotice }: ReadProduct): CustomerNotice | null {
  const guide = product && trashedProductGuideOf(product, true);
  return guide ? { text: guide.guideText, errorNumber: '' } : absenceNotice;
}

function productRecordReadingOf(
  productId: number,
  serverPort: ProductReadingPort,
): RecordReading<ReadProduct> {
  const reading: RecordReading<ReadProduct> = new RecordReading(async () => {
    const screenOperation =
      reading.latest().record === null
        ? ScreenOperation.OPEN_PRODUCT_SCREEN
        : ScreenOperation.RELOAD_PRODUCT_SCREEN;
    return productReadingAnswerOf(await serverPort.readProduct(productId, screenOperation));
  });
  return reading;
}

function showSavingFailure(
  { productId, title, description, openingLabel }: SavingFailureAfterLeavingNotice,
  openProduct?: () => void,
): Removal {
  const toastId = toast.error(title, {
    // Fields that were sent together fail together, and are told once.
    id: `${productId} ${description}`,
    description,
    duration: Number.POSITIVE_INFINITY,
    ...(openProduct && { action: { label: openingLabel, onClick: openProduct } }),
  });
  return () => toast.dismiss(toastId);
}
