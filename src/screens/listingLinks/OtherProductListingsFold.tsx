import { useCallback, useEffect, useState } from 'react';
import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { FoldHeading } from '#screens/kit/layouts/FoldHeading.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type {
  ListingPageRelinkingServerPort,
  OtherProductListing,
} from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { ListingPageRelinkWindow } from './ListingPageRelinkWindow.tsx';
import { RELINK_TEXTS } from './linkedListingTexts.ts';
import { hasMovableListings, type RelinkEnd } from './listingPageRelinking.ts';
import { useLatestAnswer } from './useLatestAnswer.ts';

export type OtherProductListingsInputs = {
  readonly ports: {
    readonly listingPageRelinkingServerPort?: ListingPageRelinkingServerPort;
    readonly thisDevice?: ScreenHost['thisDevice'];
  };
  readonly product: Pick<
    ProductDetail,
    'productId' | 'name' | 'state' | 'bundlePage' | 'variations'
  >;
  /** What the seller looks for in the list above. */
  readonly search: string;
  readonly onChanged: () => Promise<void>;
};

type ListingsAnswer = Awaited<
  ReturnType<ListingPageRelinkingServerPort['readOtherProductListings']>
>;

type Result = {
  readonly relinkedText: string | null;
  readonly sourceTrashedText: string | null;
  readonly notice: CustomerNotice | null;
};

/** Links a listing of another product to this one. */
export function OtherProductListingsFold(inputs: OtherProductListingsInputs) {
  const port = inputs.ports.listingPageRelinkingServerPort;
  return port && hasMovableListings(inputs.product) ? (
    <ListingsFold {...inputs} port={port} />
  ) : null;
}

function ListingsFold({
  ports,
  port,
  product,
  search,
  onChanged,
}: OtherProductListingsInputs & { readonly port: ListingPageRelinkingServerPort }) {
  const { productId, name: productName } = product;
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const [isOpen, setIsOpen] = useState(false);
  const [answer, setAnswer] = useState<ListingsAnswer | null>(null);
  const [relinked, setRelinked] = useState<OtherProductListing | null>(null);
  const [result, setResult] = useState<Result | null>(null);
  const askForListings = useLatestAnswer();

  const readListings = useCallback(
    () =>
      void askForListings(
        () =>
          port.readOtherProductListings(
            productId,
            search,
            ScreenOperation.FIND_RELINK_TARGET_PRODUCT,
          ),
        setAnswer,
      ),
    [port, productId, search, askForListings],
  );
  useEffect(() => {
    if (isOpen) readListings();
  }, [isOpen, readListings]);

  const platformNameOfListing = ({ platformCode }: OtherProductListing) =>
    platformNameOf(platformCode, declaredPlatforms);

  const showEnd = (listing: OtherProductListing, relinkEnd: RelinkEnd) => {
    setRelinked(null);
    setResult(
      relinkEnd.isRelinked
        ? {
            relinkedText: RELINK_TEXTS.relinkedOf(platformNameOfListing(listing), productName),
            sourceTrashedText: relinkEnd.isSourceProductTrashed
              ? RELINK_TEXTS.sourceTrashedOf(listing.linkedProductName)
              : null,
            notice: null,
          }
        : { relinkedText: null, sourceTrashedText: null, notice: relinkEnd.notice },
    );
    readListings();
    void onChanged();
  };

  return (
    <div className="flex flex-col gap-2">
      <FoldHeading
        label={RELINK_TEXTS.otherProductListingsHeading}
        contentText=""
        isOpen={isOpen}
        onPress={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <>
          {result && <ResultLines result={result} />}
          <Listings
            answer={answer}
            platformNameOfListing={platformNameOfListing}
            onRelink={setRelinked}
          />
        </>
      )}
      {relinked && (
        <ListingPageRelinkWindow
          port={port}
          deviceId={ports.thisDevice?.deviceId ?? null}
          relinkedListing={{
            ...relinked,
            linkedProductImageUrl: null,
            platformName: platformNameOfListing(relinked),
          }}
          title={RELINK_TEXTS.windowTitle}
          fixedTargetProduct={{ productId, name: productName, variations: product.variations }}
          onClose={() => setRelinked(null)}
          onEnded={(relinkEnd) => showEnd(relinked, relinkEnd)}
        />
      )}
    </div>
  );
}

function ResultLines({ result: { relinkedText, sourceTrashedText, notice } }: { result: Result }) {
  return (
    <div role="status" className="flex flex-col gap-1 text-xs empty:hidden">
      {relinkedText !== null && <p className="text-success">{relinkedText}</p>}
      {sourceTrashedText !== null && <p>{sourceTrashedText}</p>}
      {notice && <ScreenNoticeLine notice={notice} tone="warning" />}
    </div>
  );
}

function Listings({
  answer,
  platformNameOfListing,
  onRelink,
}: {
  readonly answer: ListingsAnswer | null;
  readonly platformNameOfListing: (listing: OtherProductListing) => string;
  readonly onRelink: (listing: OtherProductListing) => void;
}) {
  if (!answer) return <p className="text-xs text-ink-faint">読み込み中…</p>;
  if (answer.kind !== ServerAnswerKind.DONE) {
    return <ScreenNoticeLine notice={noticeOfFailedAnswer(answer)} />;
  }
  if (answer.doneBody.length === 0) {
    return <p className="text-xs text-ink-faint">{RELINK_TEXTS.noOtherProductListings}</p>;
  }
  return (
    <ul className="divide-y divide-line">
      {answer.doneBody.map((listing) => (
        <li key={listing.listingPageId} className="flex items-center gap-3 py-2">
          <div className="min-w-0 flex-1 wrap-anywhere">
            <p className="text-sm">{listing.title}</p>
            <p className="text-xs text-ink-faint">
              {[
                platformNameOfListing(listing),
                formatYen(listing.price),
                RELINK_TEXTS.currentLinkTargetOf(listing.linkedProductName),
              ].join('・')}
            </p>
          </div>
          <button
            type="button"
            aria-label={RELINK_TEXTS.otherListingRelinkAccessibleName}
            onClick={() => onRelink(listing)}
            className={cn(buttonSecondaryClass, buttonSizeClass.small)}
          >
            {RELINK_TEXTS.otherListingRelinkLabel}
          </button>
        </li>
      ))}
    </ul>
  );
}
