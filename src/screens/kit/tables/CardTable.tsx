import { ArrowDownIcon, ArrowUpDownIcon, ArrowUpIcon } from 'lucide-react';
import { useCallback, useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react';
import {
  ariaSortOf,
  CardTableBoxLook,
  CardTableDensity,
  CardTableForm,
  CardTableItemLook,
  CardTableSortDirection,
  CardTableSwitchWidth,
  cardPlacesOf,
  cardTableFormOf,
  hasCardDetails,
  isColumnShownInForm,
  isSelectionHeadDrawnOf,
  linedSeparatorStartOf,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useElementWidth } from '#screens/kit/conditions/useElementWidth.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { CardTableLoadingLines } from './CardTableLoadingLines.tsx';
import { CardTableRow, CardTableRowPressing } from './CardTableRow.tsx';
import { cardTableClassesOf } from './cardTableClasses.ts';
import type { CardTableColumn, CardTableInputs } from './cardTableInputs.ts';

/** A list that is a table in a wide box and cards in a narrow one. */
export function CardTable<Subject>({
  subjects,
  subjectIdentityOf,
  columns,
  selection,
  switchWidth = CardTableSwitchWidth.WIDE,
  itemLook = CardTableItemLook.BOXED,
  density = CardTableDensity.REGULAR,
  box = {},
  hasItemLines = true,
  isLoading = false,
  emptyContent,
  rowPressInTableForm,
  onSubjectPress,
  onFormChange,
  className,
  headClassName,
  itemClassName,
}: CardTableInputs<Subject>) {
  const root = useRef<HTMLDivElement>(null);
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(
    box.ref,
    () => root.current,
    [],
  );
  const form = cardTableFormOf(useElementWidth(root), switchWidth);
  const latestFormChange = useLatestValue(onFormChange);
  useLayoutEffect(() => {
    latestFormChange.current?.(form);
  }, [form, latestFormChange]);

  const { look: boxLook = CardTableBoxLook.PLAIN } = box;
  const separatorStart = linedSeparatorStartOf(cardPlacesOf(columns));
  const hasWrappingCells = switchWidth === CardTableSwitchWidth.NARROW;
  const hasSelection = Boolean(selection);
  const classes = useMemo(
    () =>
      cardTableClassesOf({
        form,
        itemLook,
        density,
        boxLook,
        hasItemLines,
        hasSelection,
        separatorStart,
        hasWrappingCells,
      }),
    [
      form,
      itemLook,
      density,
      boxLook,
      hasItemLines,
      hasSelection,
      separatorStart,
      hasWrappingCells,
    ],
  );
  const drawnColumns = useMemo(
    () => columns.filter((column) => isColumnShownInForm(column.shownIn, form)),
    [columns, form],
  );
  const hasDetailToggle = form === CardTableForm.CARD && hasCardDetails(cardPlacesOf(drawnColumns));
  const columnCount = drawnColumns.length + (selection ? 1 : 0);

  const rowPress = form === CardTableForm.TABLE ? rowPressInTableForm : null;
  const latestPress = useLatestValue(rowPress?.onPress ?? onSubjectPress);
  const press = useCallback((subject: Subject) => latestPress.current?.(subject), [latestPress]);

  const isHeadDrawn =
    selection && isSelectionHeadDrawnOf(form, selection.isHeadShownInCard ?? true);
  return (
    <div
      ref={root}
      data-card-table-form={form}
      data-testid={box.testId}
      className="@container/table"
    >
      <div
        data-slot="table-container"
        data-horizontal-scroll=""
        className={classes.box}
        style={{
          height:
            boxLook === CardTableBoxLook.FRAMED && form === CardTableForm.TABLE
              ? box.scrollHeight
              : undefined,
        }}
      >
        <table data-slot="table" aria-busy={isLoading} className={cn(classes.table, className)}>
          <thead className={classes.header}>
            <tr>
              {selection && (
                <th
                  data-card-label={selection.cardLabel}
                  className={cn(classes.headCell, headClassName)}
                >
                  {isHeadDrawn && selection.headCell}
                </th>
              )}
              {drawnColumns.map((column) => (
                <HeadCell
                  key={column.columnName}
                  column={column}
                  className={cn(
                    classes.headCell,
                    headClassName,
                    column.headClassName,
                    column.yielding && classes.yieldingCellOf?.[column.yielding],
                  )}
                />
              ))}
            </tr>
          </thead>
          <tbody className={classes.body}>
            {isLoading && (
              <CardTableLoadingLines
                itemLook={itemLook}
                form={form}
                columnCount={columnCount}
                cellClassName={classes.wholeRowCell}
              />
            )}
            {!isLoading && subjects.length === 0 && (
              <tr className={cn(form === CardTableForm.CARD && 'block')}>
                <td data-card-empty="" colSpan={columnCount} className={classes.wholeRowCell}>
                  {emptyContent}
                </td>
              </tr>
            )}
            {!isLoading &&
              subjects.map((subject, rowPosition) => (
                <CardTableRow
                  key={subjectIdentityOf(subject)}
                  subject={subject}
                  rowPosition={rowPosition}
                  columns={drawnColumns}
                  classes={classes}
                  className={itemClassName}
                  selectionCellOf={selection?.rowCellOf}
                  selectionCellClassName={selection?.cellClassName}
                  isSelected={selection?.isSubjectSelected?.(subject)}
                  hasDetailToggle={hasDetailToggle}
                  pressing={pressingOf(Boolean(rowPress), Boolean(onSubjectPress))}
                  rowName={rowPress?.rowNameOf(subject)}
                  onPress={press}
                />
              ))}
          </tbody>
        </table>
      </div>
    </div>
  );
}

function pressingOf(
  isRowPressable: boolean,
  isCardPressable: boolean,
): CardTableRowPressing | null {
  if (isRowPressable) return CardTableRowPressing.AS_TABLE_ROW;
  return isCardPressable ? CardTableRowPressing.AS_CARD : null;
}

function HeadCell<Subject>({
  column: { heading, sort, headStyle },
  className,
}: {
  readonly column: CardTableColumn<Subject>;
  readonly className: string;
}) {
  // A header without a text would only confuse a screen reader.
  const Cell = heading ? 'th' : 'td';
  return (
    <Cell
      aria-sort={ariaSortOf(sort !== undefined, sort?.direction ?? null)}
      style={headStyle}
      className={className}
    >
      {sort ? (
        <button
          type="button"
          onClick={sort.onSort}
          className={cn(buttonQuietClass, '-mx-2 text-xs text-inherit')}
        >
          {heading}
          <SortMark direction={sort.direction} />
        </button>
      ) : (
        heading
      )}
    </Cell>
  );
}

function SortMark({ direction }: { readonly direction: CardTableSortDirection | null }) {
  switch (direction) {
    case CardTableSortDirection.ASCENDING:
      return <ArrowUpIcon aria-hidden="true" className="size-3.5" />;
    case CardTableSortDirection.DESCENDING:
      return <ArrowDownIcon aria-hidden="true" className="size-3.5" />;
    case null:
      return <ArrowUpDownIcon aria-hidden="true" className="size-3.5 opacity-40" />;
  }
}
