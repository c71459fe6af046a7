import type { CSSProperties, ReactNode, Ref } from 'react';
import type {
  CardTableBoxLook,
  CardTableDensity,
  CardTableForm,
  CardTableItemLook,
  CardTablePlace,
  CardTableShownIn,
  CardTableSortDirection,
  CardTableSwitchWidth,
  CardTableYielding,
} from '#screens/catalogue/lists/cardTablePolicy.ts';

export type CardTableColumn<Subject> = {
  readonly columnName: string;
  readonly heading: ReactNode;
  readonly place: CardTablePlace;
  readonly shownIn?: CardTableShownIn;
  /** For what the seller also finds on the page that the row opens. */
  readonly yielding?: CardTableYielding;
  /** Stands before the value in the `BODY` and `DETAIL` lines of a card. */
  readonly cardLabel?: string;
  /** The cell is the header of its row. */
  readonly isSubjectHeading?: boolean;
  readonly sort?: {
    /** Null while the table is not sorted by this column. */
    readonly direction: CardTableSortDirection | null;
    readonly onSort: () => void;
  };
  readonly valueOf: (subject: Subject, rowPosition: number) => ReactNode;
  readonly headStyle?: CSSProperties;
  readonly headClassName?: string;
  readonly cellClassName?: string;
};

/** The column in which the seller selects subjects. */
export type CardTableSelection<Subject> = {
  readonly headCell: ReactNode;
  /** Stands beside the head among cards. */
  readonly cardLabel?: string;
  readonly isHeadShownInCard?: boolean;
  readonly rowCellOf: (subject: Subject, rowPosition: number) => ReactNode;
  readonly isSubjectSelected?: (subject: Subject) => boolean;
  readonly cellClassName?: string;
};

export type CardTableBox = {
  readonly look?: CardTableBoxLook;
  /** The height of a framed box around a table, in pixels. */
  readonly scrollHeight?: number;
  readonly ref?: Ref<HTMLDivElement | null>;
  readonly testId?: string;
};

/**
 * A row is drawn again only when its subject, the columns or the functions of the selection are other
 * ones than before. So a screen keeps them between its drawings.
 */
export type CardTableInputs<Subject> = {
  readonly subjects: readonly Subject[];
  /** Unique in the list, and the same after every reading. */
  readonly subjectIdentityOf: (subject: Subject) => string;
  readonly columns: readonly CardTableColumn<Subject>[];
  readonly selection?: CardTableSelection<Subject> | null;
  readonly switchWidth?: CardTableSwitchWidth;
  readonly itemLook?: CardTableItemLook;
  readonly density?: CardTableDensity;
  readonly box?: CardTableBox;
  readonly hasItemLines?: boolean;
  readonly isLoading?: boolean;
  readonly emptyContent?: ReactNode;
  readonly rowPressInTableForm?: {
    readonly rowNameOf: (subject: Subject) => string;
    readonly onPress: (subject: Subject) => void;
  } | null;
  readonly onSubjectPress?: (subject: Subject) => void;
  readonly onFormChange?: (form: CardTableForm) => void;
  readonly className?: string;
  readonly headClassName?: string;
  readonly itemClassName?: string;
};
