import { type ReactNode, useId, useState } from 'react';
import type { PriceFilter } from '#screens/catalogue/productList/productListConditions.ts';
import { ProductListScreenChangeKind } from '#screens/catalogue/productList/productListScreenState.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { commitMinimumLikeCount, commitPriceFilter } from '../state/filterCommit.ts';
import { PRODUCT_LIST_SEARCH_WORDS } from '../state/productListWords.ts';
import type { FilterFields } from './filterFieldFacts.ts';

type FormInputs = Pick<FilterFields, 'state' | 'applyChange'>;

/** What is typed filters when the field is left, or with Enter. */
export function PriceFilterForm({ state, applyChange }: FormInputs) {
  const { highestPriceText, lowestPriceText, priceFilter } = state;
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const commit = () => {
    const result = commitPriceFilter(lowestPriceText, highestPriceText);
    setNotice(result.isCommitted ? null : result.notice);
    if (result.isCommitted && !isSamePriceFilter(result.priceFilter, priceFilter)) {
      applyChange({
        kind: ProductListScreenChangeKind.PRICE_FILTER,
        priceFilter: result.priceFilter,
      });
    }
  };
  const enter = (texts: { lowestPriceText?: string; highestPriceText?: string }) =>
    applyChange({
      kind: ProductListScreenChangeKind.PRICE_TEXT,
      lowestPriceText,
      highestPriceText,
      ...texts,
    });
  return (
    <NumberForm
      name="価格で絞り込み"
      label={PRODUCT_LIST_SEARCH_WORDS.priceLine}
      notice={notice}
      onCommit={commit}
    >
      <NumberInput
        name="円以上"
        suffix="円以上"
        text={lowestPriceText}
        onEnter={(text) => enter({ lowestPriceText: text })}
        onCommit={commit}
      />
      <NumberInput
        name="円以下"
        suffix="円以下"
        text={highestPriceText}
        onEnter={(text) => enter({ highestPriceText: text })}
        onCommit={commit}
      />
    </NumberForm>
  );
}

export function LikeCountFilterForm({ state, applyChange }: FormInputs) {
  const { minimumLikeCount, minimumLikeCountText } = state;
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const commit = () => {
    const result = commitMinimumLikeCount(minimumLikeCountText);
    setNotice(result.isCommitted ? null : result.notice);
    if (result.isCommitted && result.minimumLikeCount !== minimumLikeCount) {
      applyChange({
        kind: ProductListScreenChangeKind.LIKE_COUNT_FILTER,
        minimumLikeCount: result.minimumLikeCount,
      });
    }
  };
  return (
    <NumberForm
      name="いいねの数で絞り込み"
      label={PRODUCT_LIST_SEARCH_WORDS.likeCountLine}
      notice={notice}
      onCommit={commit}
    >
      <NumberInput
        name="いいねが何件以上"
        suffix={PRODUCT_LIST_SEARCH_WORDS.likeCountSuffix}
        text={minimumLikeCountText}
        onEnter={(text) =>
          applyChange({
            kind: ProductListScreenChangeKind.LIKE_COUNT_TEXT,
            minimumLikeCountText: text,
          })
        }
        onCommit={commit}
      />
    </NumberForm>
  );
}

function NumberForm({
  name,
  label,
  notice,
  onCommit,
  children,
}: {
  readonly name: string;
  readonly label: string;
  readonly notice: CustomerNotice | null;
  readonly onCommit: () => void;
  readonly children: ReactNode;
}) {
  return (
    <form
      aria-label={name}
      onSubmit={(event) => {
        event.preventDefault();
        onCommit();
      }}
      className="flex min-h-12 flex-wrap items-center gap-x-3 gap-y-2 px-4 py-2"
    >
      <span className="mr-auto text-sm">{label}</span>
      {children}
      {notice && (
        <div className="w-full">
          <ScreenNoticeLine notice={notice} />
        </div>
      )}
      {/* A form with two fields submits on Enter only when it has a button. */}
      <button type="submit" hidden />
    </form>
  );
}

function NumberInput({
  name,
  suffix,
  text,
  onEnter,
  onCommit,
}: {
  readonly name: string;
  readonly suffix: string;
  readonly text: string;
  readonly onEnter: (text: string) => void;
  readonly onCommit: () => void;
}) {
  const suffixId = useId();
  return (
    <span className="flex items-center gap-1.5 text-sm text-ink-soft">
      <Input
        type="text"
        inputMode="numeric"
        autoComplete="off"
        aria-label={name}
        aria-describedby={suffixId}
        value={text}
        onChange={(event) => onEnter(event.target.value)}
        onBlur={onCommit}
        className="w-24 text-right tabular-nums"
      />
      <span id={suffixId}>{suffix}</span>
    </span>
  );
}

function isSamePriceFilter(one: PriceFilter | null, other: PriceFilter | null): boolean {
  return (
    (one?.lowestPrice ?? null) === (other?.lowestPrice ?? null) &&
    (one?.highestPrice ?? null) === (other?.highestPrice ?? null)
  );
}
