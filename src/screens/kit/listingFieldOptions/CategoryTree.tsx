import { ChevronLeftIcon, ChevronRightIcon } from 'lucide-react';
import { Fragment, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { CategoryOption } from '#screens/catalogue/categories/categoryPaths.ts';
import {
  CATEGORY_TREE_ROOT_PLACE,
  type CategoryTreeLine,
  CategoryTreeLineKind,
  type CategoryTreePlace,
  categoryTreeLinesOf,
  parentCategoryTreePlaceOf,
} from '#screens/catalogue/categories/categoryTree.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import {
  CHOICE_LINE_CLASS,
  CHOICE_LINE_GROUND_CLASS,
  CHOICE_LIST_CLASS,
  CHOSEN_CHOICE_LINE_CLASS,
  ChoiceMark,
} from '#screens/kit/choiceLists/ChoiceOptionList.tsx';

type CategoryTreeInputs = {
  readonly categoryOptions: readonly CategoryOption[];
  readonly categoryId: string | null;
  readonly place: CategoryTreePlace;
  readonly onPlaceChange: (place: CategoryTreePlace) => void;
  /** No category can be chosen, but the tree can still be looked through. */
  readonly isDisabled: boolean;
  readonly onChoose: (categoryId: string) => void;
};

/** One level of the marketplace's categories at a time. */
export function CategoryTree({
  categoryOptions,
  categoryId,
  place,
  onPlaceChange,
  isDisabled,
  onChoose,
}: CategoryTreeInputs) {
  const list = useRef<HTMLUListElement>(null);
  const backButton = useRef<HTMLButtonElement>(null);
  const moveTo = (nextPlace: CategoryTreePlace) => {
    flushSync(() => onPlaceChange(nextPlace));
    // So that the keyboard walks the tree level by level, also where nothing can be chosen.
    const firstLine = list.current?.querySelector<HTMLElement>('button:enabled');
    (firstLine ?? backButton.current)?.focus();
  };
  const isAtTop = place.length === 0;
  return (
    <div className="flex flex-col gap-1">
      <div className="flex items-center gap-1">
        {!isAtTop && (
          <button
            ref={backButton}
            type="button"
            onClick={() => moveTo(parentCategoryTreePlaceOf(place))}
            className={cn(buttonLinkClass, '-ml-1 shrink-0 gap-0.5 pl-1')}
          >
            <ChevronLeftIcon aria-hidden="true" />
            戻る
          </button>
        )}
        <Breadcrumb place={place} onMove={moveTo} />
      </div>
      <ul
        ref={list}
        onKeyDown={(event) => {
          if (event.key === 'ArrowLeft' && !isAtTop) moveTo(parentCategoryTreePlaceOf(place));
        }}
        className={CHOICE_LIST_CLASS}
      >
        {categoryTreeLinesOf(categoryOptions, place).map((line) => (
          <li key={`${line.kind} ${identityOf(line)}`}>
            <TreeLine
              line={line}
              isChosen={line.kind === CategoryTreeLineKind.LEAF && line.categoryId === categoryId}
              isDisabled={isDisabled}
              onOpen={moveTo}
              onChoose={onChoose}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}

function Breadcrumb({
  place,
  onMove,
}: {
  readonly place: CategoryTreePlace;
  readonly onMove: (place: CategoryTreePlace) => void;
}) {
  const steps = [
    { name: 'すべて', place: CATEGORY_TREE_ROOT_PLACE },
    ...place.map((name, level) => ({ name, place: place.slice(0, level + 1) })),
  ];
  return (
    <nav
      aria-label="今いる所"
      data-category-tree-place=""
      className="flex min-w-0 flex-wrap items-center gap-x-1 text-xs text-ink-faint"
    >
      {steps.map((step) => (
        <Fragment key={step.place.length}>
          {step.place.length > 0 && <span aria-hidden="true">›</span>}
          {step.place.length === place.length ? (
            <span aria-current="location" className="py-1 font-medium text-ink">
              {step.name}
            </span>
          ) : (
            <button
              type="button"
              data-touch-hit-area=""
              onClick={() => onMove(step.place)}
              className={cn('rounded-sm py-1 hover:text-ink hover:underline', focusRingClass)}
            >
              {step.name}
            </button>
          )}
        </Fragment>
      ))}
    </nav>
  );
}

function TreeLine({
  line,
  isChosen,
  isDisabled,
  onOpen,
  onChoose,
}: {
  readonly line: CategoryTreeLine;
  readonly isChosen: boolean;
  readonly isDisabled: boolean;
  readonly onOpen: (place: CategoryTreePlace) => void;
  readonly onChoose: (categoryId: string) => void;
}) {
  const isLeaf = line.kind === CategoryTreeLineKind.LEAF;
  return (
    <button
      type="button"
      data-category-tree-line={line.kind}
      aria-pressed={isLeaf ? isChosen : undefined}
      disabled={isLeaf && isDisabled}
      onClick={() => (isLeaf ? onChoose(line.categoryId) : onOpen(line.place))}
      className={cn(
        CHOICE_LINE_CLASS,
        CHOICE_LINE_GROUND_CLASS,
        focusRingInsideClass,
        'justify-between disabled:pointer-events-none disabled:opacity-40',
        isChosen && CHOSEN_CHOICE_LINE_CLASS,
      )}
    >
      {line.categoryName}
      {isLeaf ? (
        <ChoiceMark isChosen={isChosen} />
      ) : (
        <ChevronRightIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
      )}
    </button>
  );
}

function identityOf(line: CategoryTreeLine): string {
  return line.kind === CategoryTreeLineKind.LEAF ? line.categoryId : line.categoryName;
}
