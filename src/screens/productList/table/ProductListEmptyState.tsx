import { ImagePlusIcon, InboxIcon, SearchXIcon } from 'lucide-react';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import {
  IMPORT_SCREEN_PATH_IN_FRAME,
  PHOTO_UPLOAD_SCREEN_FRAME_PATH,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import {
  hasConditionsToClear,
  ProductListEmptiness,
  productListEmptinessOf,
} from '../state/productListEmptiness.ts';
import { emptyProductListTextOf } from '../state/productListTexts.ts';
import { IMPORT_GUIDE_LABEL, PHOTO_UPLOAD_GUIDE_LABEL } from '../state/productListWords.ts';
import { CLEAR_ALL_CONDITIONS_LABEL } from './productTableLabels.ts';

type EmptyStateInputs = {
  /** The conditions that no product matches. */
  readonly listConditions: ProductListQuery['conditions'];
  readonly onConditionsCleared: () => void;
};

export function ProductListEmptyState({ listConditions, onConditionsCleared }: EmptyStateInputs) {
  const emptiness = productListEmptinessOf(listConditions);
  const texts = emptyProductListTextOf(emptiness, listConditions.tab);
  const secondaryClass = cn(buttonSecondaryClass, buttonSizeClass.large);
  switch (emptiness) {
    case ProductListEmptiness.NO_PRODUCTS:
      return (
        <EmptyState
          {...texts}
          icon={<ImagePlusIcon />}
          action={
            <>
              <LinkConfirmingLeaving
                to={PHOTO_UPLOAD_SCREEN_FRAME_PATH}
                className={cn(buttonPrimaryClass, buttonSizeClass.large)}
              >
                {PHOTO_UPLOAD_GUIDE_LABEL}
              </LinkConfirmingLeaving>
              <LinkConfirmingLeaving to={IMPORT_SCREEN_PATH_IN_FRAME} className={secondaryClass}>
                {IMPORT_GUIDE_LABEL}
              </LinkConfirmingLeaving>
            </>
          }
        />
      );
    case ProductListEmptiness.NO_PRODUCTS_IN_TAB:
      return <EmptyState {...texts} icon={<InboxIcon />} />;
    case ProductListEmptiness.NO_MATCHING_PRODUCTS:
      return (
        <EmptyState
          {...texts}
          icon={<SearchXIcon />}
          action={
            hasConditionsToClear(listConditions) && (
              <button type="button" onClick={onConditionsCleared} className={secondaryClass}>
                {CLEAR_ALL_CONDITIONS_LABEL}
              </button>
            )
          }
        />
      );
  }
}
