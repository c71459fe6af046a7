import { ChevronsUpDownIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  type NamedPlatform,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import {
  isStockDecidedByTab,
  PlatformListingCondition,
  ProductSearchScope,
  ProductStockCondition,
} from '#screens/catalogue/productList/productListConditions.ts';
import { ProductListScreenChangeKind as ChangeKind } from '#screens/catalogue/productList/productListScreenState.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { linedSurfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';
import { UnseenSelect } from '#screens/kit/choiceFields/UnseenSelect.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import {
  ANY_PLATFORM_CONDITION_LABEL,
  PLATFORM_CONDITION_LABELS,
  SEARCH_SCOPE_LABELS,
  STOCK_CONDITION_LABELS,
  PRODUCT_LIST_SEARCH_WORDS as WORDS,
} from '../state/productListWords.ts';
import type { FilterFields } from './filterFieldFacts.ts';
import { LikeCountFilterForm, PriceFilterForm } from './NumberFilterForms.tsx';
import { SORT_CHOICES, sortChoiceIdOf, sortOfChoiceId } from './sortChoices.ts';

/** Everything by which the list can be filtered. A choice filters at once. */
export function ProductListFilterGroups(fields: FilterFields) {
  const { applyChange, counts, platformPriceDisplay, selectedPlatforms, state } = fields;
  const tags = counts?.tags ?? [];
  return (
    <>
      <FilterGroup heading={WORDS.sortHeading}>
        <FilterLine
          label={WORDS.sortLine}
          accessibleName="並び替え"
          choices={SORT_CHOICES}
          value={sortChoiceIdOf(state.sort)}
          onChoose={(choiceId) =>
            applyChange({ kind: ChangeKind.SORT, sort: sortOfChoiceId(choiceId) })
          }
        />
      </FilterGroup>
      <FilterGroup heading={WORDS.attentionHeading}>
        <FilterLine<'' | 'ONLY'>
          label={WORDS.attentionLine}
          accessibleName="要対応で絞り込み"
          choices={[
            { value: '', label: WORDS.any },
            { value: 'ONLY', label: WORDS.attentionOnly },
          ]}
          value={state.needsAttention ? 'ONLY' : ''}
          onChoose={(value) =>
            applyChange({ kind: ChangeKind.NEEDS_ATTENTION, needsAttention: value === 'ONLY' })
          }
        />
      </FilterGroup>
      {selectedPlatforms.length > 0 && (
        <FilterGroup heading={WORDS.platformHeading}>
          {platformsInSellerOrder(selectedPlatforms).map((platform) => (
            <PlatformLine key={platform.platformCode} platform={platform} {...fields} />
          ))}
        </FilterGroup>
      )}
      <FilterGroup heading={WORDS.stockPriceTagHeading}>
        {!isStockDecidedByTab(state.tab) && (
          <FilterLine<ProductStockCondition | ''>
            label={WORDS.stockLine}
            accessibleName="在庫で絞り込み"
            choices={[
              { value: '', label: WORDS.any },
              ...labelledChoicesOf(ProductStockCondition, STOCK_CONDITION_LABELS),
            ]}
            value={state.stockCondition ?? ''}
            onChoose={(value) =>
              applyChange({ kind: ChangeKind.STOCK, stockCondition: value || null })
            }
          />
        )}
        <PriceFilterForm state={state} applyChange={applyChange} />
        <LikeCountFilterForm state={state} applyChange={applyChange} />
        {(tags.length > 0 || state.tagId !== null) && (
          <FilterLine
            label={WORDS.tagLine}
            accessibleName="タグで絞り込み"
            choices={[
              { value: '', label: WORDS.any },
              ...tags.map(({ tagId, name }) => ({ value: String(tagId), label: name })),
            ]}
            value={state.tagId === null ? '' : String(state.tagId)}
            unknownValueLabel={WORDS.unnamedTag}
            onChoose={(value) =>
              applyChange({ kind: ChangeKind.TAG, tagId: value === '' ? null : Number(value) })
            }
          />
        )}
      </FilterGroup>
      <FilterGroup heading={WORDS.searchScopeHeading}>
        <FilterLine
          label={WORDS.searchScopeLine}
          accessibleName="探す欄"
          choices={labelledChoicesOf(ProductSearchScope, SEARCH_SCOPE_LABELS)}
          value={state.searchScope}
          onChoose={(searchScope) => applyChange({ kind: ChangeKind.SEARCH_SCOPE, searchScope })}
        />
      </FilterGroup>
      {platformPriceDisplay && (
        <FilterGroup heading={WORDS.displayHeading}>
          <div className="px-4">
            <OnOffToggle
              label={WORDS.platformPriceDisplayLine}
              isOn={platformPriceDisplay.isPlatformPriceShown}
              onToggle={platformPriceDisplay.onShownChange}
            />
          </div>
        </FilterGroup>
      )}
    </>
  );
}

function PlatformLine({
  platform,
  state,
  applyChange,
}: Pick<FilterFields, 'state' | 'applyChange'> & { readonly platform: NamedPlatform }) {
  const { platformCode, platformName } = platform;
  return (
    <FilterLine<PlatformListingCondition | ''>
      label={platformName}
      accessibleName={`${platformName}で絞り込み`}
      leading={<PlatformLogo platform={platform} isDecorative />}
      choices={[
        { value: '', label: ANY_PLATFORM_CONDITION_LABEL },
        ...labelledChoicesOf(PlatformListingCondition, PLATFORM_CONDITION_LABELS),
      ]}
      value={state.platformConditions[platformCode] ?? ''}
      onChoose={(value) =>
        applyChange({
          kind: ChangeKind.PLATFORM_CONDITION,
          platformCode,
          condition: value || null,
        })
      }
    />
  );
}

function labelledChoicesOf<Value extends string>(
  values: Readonly<Record<string, Value>>,
  labels: Readonly<Record<Value, string>>,
): readonly { readonly value: Value; readonly label: string }[] {
  return Object.values(values).map((value) => ({ value, label: labels[value] }));
}

function FilterGroup({
  heading,
  children,
}: {
  readonly heading: string;
  readonly children: ReactNode;
}) {
  return (
    <section aria-label={heading} className="flex flex-col gap-1.5">
      <h3 className="text-xs font-semibold text-ink-soft">{heading}</h3>
      <div className={linedSurfaceClass}>{children}</div>
    </section>
  );
}

/** The row is drawn here, the list of choices is the system's own. The first choice filters nothing. */
function FilterLine<Value extends string>({
  label,
  accessibleName,
  leading,
  choices,
  value,
  unknownValueLabel,
  onChoose,
}: {
  readonly label: string;
  readonly accessibleName: string;
  readonly leading?: ReactNode;
  readonly choices: readonly { readonly value: Value; readonly label: string }[];
  readonly value: Value;
  /** For a value that is chosen, but not among the choices. */
  readonly unknownValueLabel?: string;
  readonly onChoose: (value: Value) => void;
}) {
  const chosen = choices.find((choice) => choice.value === value);
  const isSet = value !== choices[0]?.value;
  return (
    <div className="relative flex min-h-12 items-center gap-2 px-4 py-2 text-sm hover:bg-hover has-focus-visible:ring-2 has-focus-visible:ring-accent has-focus-visible:ring-inset">
      {leading}
      <span aria-hidden="true" className="mr-auto">
        {label}
      </span>
      <span
        aria-hidden="true"
        className={cn('min-w-0 truncate', isSet ? 'font-semibold' : 'text-ink-faint')}
      >
        {chosen?.label ?? unknownValueLabel}
      </span>
      <ChevronsUpDownIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
      <UnseenSelect
        accessibleName={accessibleName}
        value={value}
        choices={choices}
        onChoose={onChoose}
        className="inset-0 size-full"
      />
    </div>
  );
}
