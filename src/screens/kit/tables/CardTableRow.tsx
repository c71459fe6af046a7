import { ChevronDownIcon } from 'lucide-react';
import {
  type KeyboardEvent,
  type MouseEvent,
  memo,
  type ReactNode,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import {
  CardTablePlace,
  CardTableShownIn,
  cardDetailToggleTextOf,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import type { CardTableClasses } from './cardTableClasses.ts';
import type { CardTableColumn, CardTableSelection } from './cardTableInputs.ts';

export enum CardTableRowPressing {
  AS_TABLE_ROW = 'AS_TABLE_ROW',
  AS_CARD = 'AS_CARD',
}

export type CardTableRowInputs<Subject> = {
  readonly subject: Subject;
  readonly rowPosition: number;
  readonly columns: readonly CardTableColumn<Subject>[];
  readonly classes: CardTableClasses;
  readonly className?: string;
  readonly selectionCellOf?: CardTableSelection<Subject>['rowCellOf'];
  readonly selectionCellClassName?: string;
  readonly isSelected?: boolean;
  /** The details stand behind a toggle, as in a card. */
  readonly hasDetailToggle: boolean;
  readonly pressing: CardTableRowPressing | null;
  readonly rowName?: string;
  readonly onPress: (subject: Subject) => void;
};

export const CardTableRow = memo(Row) as typeof Row; // `memo` forgets the type of the subject

function Row<Subject>({
  subject,
  rowPosition,
  columns,
  classes,
  className,
  selectionCellOf,
  selectionCellClassName,
  isSelected,
  hasDetailToggle,
  pressing,
  rowName,
  onPress,
}: CardTableRowInputs<Subject>) {
  const [isExpanded, setIsExpanded] = useState(false);
  const row = useRef<HTMLTableRowElement>(null);
  useLayoutEffect(() => {
    // The table became cards while the seller was typing in a detail.
    if (hasDetailToggle && row.current?.querySelector('[data-card-place=DETAIL] :focus')) {
      setIsExpanded(true);
    }
  }, [hasDetailToggle]);
  return (
    <tr
      ref={row}
      data-card-expanded={isExpanded}
      data-card-pressable={pressing === CardTableRowPressing.AS_CARD ? '' : undefined}
      aria-selected={isSelected}
      aria-label={rowName}
      className={cn(
        // A stacking context is painted by itself: a key in one row leaves the others as they are.
        'isolate',
        classes.item,
        pressing && classes.pressableItem,
        className,
      )}
      {...(pressing && pressAttributesOf(pressing, () => onPress(subject)))}
    >
      {selectionCellOf && (
        <td
          data-slot="table-cell"
          data-card-selection=""
          className={cn(classes.selectionCell, selectionCellClassName)}
        >
          <CellContent contentOf={selectionCellOf} subject={subject} rowPosition={rowPosition} />
        </td>
      )}
      {columns.map((column) => {
        const Cell = column.isSubjectHeading ? 'th' : 'td';
        return (
          <Cell
            key={column.columnName}
            scope={column.isSubjectHeading ? 'row' : undefined}
            data-slot="table-cell"
            data-card-place={column.place}
            data-card-label={column.place === CardTablePlace.HEADING ? undefined : column.cardLabel}
            data-card-shown-in={
              column.shownIn === CardTableShownIn.BOTH ? undefined : column.shownIn
            }
            hidden={hasDetailToggle && column.place === CardTablePlace.DETAIL && !isExpanded}
            className={cn(
              column.isSubjectHeading && 'text-left font-normal',
              classes.cellOf[column.place],
              column.cellClassName,
              column.yielding && classes.yieldingCellOf?.[column.yielding],
            )}
          >
            <div data-card-value="">
              <CellContent contentOf={column.valueOf} subject={subject} rowPosition={rowPosition} />
            </div>
          </Cell>
        );
      })}
      {hasDetailToggle && (
        <td data-slot="table-cell" className={classes.toggleCell}>
          <button
            type="button"
            data-card-detail-toggle=""
            aria-expanded={isExpanded}
            onClick={() => setIsExpanded(!isExpanded)}
            className={buttonLinkClass}
          >
            {cardDetailToggleTextOf(isExpanded)}
            <ChevronDownIcon
              aria-hidden="true"
              className={cn('transition-transform duration-200', isExpanded && 'rotate-180')}
            />
          </button>
        </td>
      )}
    </tr>
  );
}

/** Kept as it is when only the row around it changes, such as its selection. */
const CellContent = memo(DrawnContent) as typeof DrawnContent; // `memo` forgets the type of the subject

function DrawnContent<Subject>({
  contentOf,
  subject,
  rowPosition,
}: {
  readonly contentOf: (subject: Subject, rowPosition: number) => ReactNode;
  readonly subject: Subject;
  readonly rowPosition: number;
}) {
  return contentOf(subject, rowPosition);
}

function pressAttributesOf(pressing: CardTableRowPressing, press: () => void) {
  const keys = pressing === CardTableRowPressing.AS_TABLE_ROW ? ['Enter', ' '] : ['Enter'];
  return {
    tabIndex: 0,
    onClick: (event: MouseEvent<HTMLElement>) => {
      if (!isOnControl(event)) press();
    },
    onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
      if (event.target !== event.currentTarget || !keys.includes(event.key)) return;
      event.preventDefault();
      press();
    },
  };
}

/** Also true for a press in a window that a control of the row opened: React passes it on to the row. */
function isOnControl({ target, currentTarget }: MouseEvent<HTMLElement>): boolean {
  if (!(target instanceof Element) || !currentTarget.contains(target)) return true;
  return target.closest('a, button, input, label, select, textarea, [role=checkbox]') !== null;
}
