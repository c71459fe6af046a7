import { useState } from 'react';
import { SummaryOpeningKind } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { productOrganizationScreenOperationOf } from '#screens/catalogue/operations/productScreenOperations.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  isOrganizedAs,
  type OrganizationChange,
  type OrganizationSectionValues,
  organizationSectionOf,
} from '#screens/catalogue/product/productOrganization.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  isEndOpen,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import { readProductNow } from '#screens/productFields/productReading.ts';
import { ORGANIZATION_LANE } from '#screens/productFields/productSavingPlaces.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { organizationSummaryOf } from './facts/detailSummaries.ts';
import { OrganizationFields, type TagsChanging } from './OrganizationFields.tsx';
import type { ProductSectionProps } from './ports/productSectionProps.ts';

const LABEL = '整理';

type OrganizationInputs = Pick<
  ProductSectionProps<'serverPort' | 'productDetailServerPort'>,
  'ports' | 'product' | 'readingNumber' | 'account'
>;

/** What the seller notes down about the product. No marketplace ever gets it. */
export function ProductOrganizationSection(inputs: OrganizationInputs) {
  const values = organizationSectionOf(inputs.product);
  const { productDetailServerPort: serverPort } = inputs.ports;
  return values && serverPort && <OrganizationLine {...inputs} {...{ values, serverPort }} />;
}

type OrganizationLineInputs = OrganizationInputs & {
  readonly values: OrganizationSectionValues;
  readonly serverPort: Pick<ProductDetailServerPort, 'organizeProduct'>;
};

function OrganizationLine(inputs: OrganizationLineInputs) {
  const { values, readingNumber } = inputs;
  const [isOpen, setIsOpen] = useState(false);
  const { isBusy, notice, change } = useOrganizing(inputs);
  // Apart from the product's account: a memo that is still being written holds no listing back.
  const memo = useSavedField({
    read: { value: values.memo, readingNumber },
    textOf: (text: string) => text,
    readText: (text) => ({ value: text }),
    save: (text) => change({ memo: text }),
    isSavedByButton: true,
  });
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, memo.isEditing);
  // What was typed stays when the sheet closes, and the question at leaving is about it.
  const summary = organizationSummaryOf({ ...values, memo: memo.text });
  return (
    <SummaryLine
      label={LABEL}
      summary={memo.isEditing ? `${summary}（未保存）` : summary}
      opening={{
        kind: SummaryOpeningKind.IN_PLACE,
        isOpen,
        onOpenChange: setIsOpen,
        sheetTitle: LABEL,
      }}
    >
      <OrganizationFields
        values={values}
        memo={memo}
        isBusy={isBusy}
        onChange={(organization) => void change(organization)}
        onTagsChange={(changeOf) => void change(changeOf)}
      />
      {isBusy && (
        <p role="status" className="mt-3 text-xs text-ink-faint">
          反映しています…
        </p>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
    </SummaryLine>
  );
}

/** One change at a time; the next one builds on what the screen shows after it. */
function useOrganizing({
  ports,
  product,
  serverPort,
  readingNumber,
  account,
}: OrganizationLineInputs) {
  const [isSending, setIsSending] = useState(false);
  const [awaitedReadingNumber, setAwaitedReadingNumber] = useState(0);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const isBusy = isSending || readingNumber < awaitedReadingNumber;
  const failedChange = useFailedChange({ record: product, account, showNotice: setNotice });
  const { productId } = product;

  const send = async (
    change: OrganizationChange | TagsChanging,
  ): Promise<ServerAnswer<unknown>> => {
    if (typeof change !== 'function') {
      const operation = productOrganizationScreenOperationOf(change);
      return serverPort.organizeProduct(productId, change, operation);
    }
    const read = await readProductNow(ports.serverPort, productId);
    const tagsChange =
      read.kind === ServerAnswerKind.DONE ? change(read.doneBody.organization.tagNames) : null;
    // Without a change, another window has done it, or the reading has failed.
    return tagsChange ? send(tagsChange) : read;
  };

  const change = async (organization: OrganizationChange | TagsChanging): Promise<SaveEnd> => {
    if (isBusy) return SaveEnd.NOT_REACHED;
    setIsSending(true);
    failedChange.clear();
    const answer = await account.enqueue(ORGANIZATION_LANE, async () => {
      const sent = await send(organization);
      if (sent.kind === ServerAnswerKind.DONE) setAwaitedReadingNumber(nextReadingNumber());
      return sent;
    });
    setIsSending(false);
    const isDoneOn = (latestProduct: ProductDetail) => {
      const latest = organizationSectionOf(latestProduct);
      if (!latest) return false;
      return typeof organization === 'function'
        ? organization(latest.tagNames) === null
        : isOrganizedAs(latest, organization);
    };
    if (answer.kind !== ServerAnswerKind.DONE) {
      const notice = noticeOfFailedAnswer(answer);
      failedChange.tell({ notice, isDoneOn: isEndOpen(answer) ? isDoneOn : undefined });
    }
    return saveEndOfAnswer(answer);
  };
  return { isBusy, notice, change };
}
