import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import { answerPress } from '#screens/kit/notices/answerPress.ts';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import { clearBulkSelection } from '#screens/productList/state/bulkSelection.ts';
import { ApparentStockWindow } from '../apparentStock/ApparentStockWindow.tsx';
import { BulkOperationWindow } from '../window/BulkOperationWindow.tsx';
import { CommentSendingWindow } from '../window/CommentSendingWindow.tsx';
import { RelistingWindow } from '../window/RelistingWindow.tsx';
import type { StartedChange } from '../window/useBulkStart.ts';
import {
  APPARENT_STOCK_WINDOW,
  SelectionFocusTarget,
  useBulkOperationScreen,
} from './BulkOperationProvider.tsx';

export function BulkOperationWindows({ context }: { readonly context: ProductListContext }) {
  const screen = useBulkOperationScreen();
  const readFrameBands = useFrameBandsReadingRequest();
  const { openedWindow, openWindow, selection } = screen;
  const ports = context.ports.bulkOperationPorts;
  if (openedWindow === null || !ports) return null;
  const readWhatChanges: typeof readFrameBands = (started) => {
    context.reloadProductList();
    readFrameBands(started);
  };
  const inputs = {
    context,
    ports,
    selection,
    onClose: () => {
      openWindow(null);
      // The window may have told of a price that the list doesn't show yet.
      context.reloadProductList();
    },
    onUncertain: () => readWhatChanges(),
    onStarted: (started: StartedChange) => {
      openWindow(null);
      // Products that stay ticked would be changed again with the next ones.
      screen.changeSelection(clearBulkSelection);
      screen.showStartedChange(started.brokenPromise ? started : null);
      if (!started.brokenPromise) answerPress({ orderedText: started.text });
      readWhatChanges(started.operation);
      context.phoneSelection.finishSelecting();
      // The button that opened the window has gone with the selection.
      screen.moveFocusTo(SelectionFocusTarget.PAGE_CHECK);
    },
  };
  switch (openedWindow) {
    case APPARENT_STOCK_WINDOW:
      return <ApparentStockWindow {...inputs} />;
    case BulkOperationChoice.RELIST:
      return <RelistingWindow {...inputs} />;
    case BulkOperationChoice.SEND_COMMENT:
      return <CommentSendingWindow {...inputs} />;
    default:
      return <BulkOperationWindow key={openedWindow} choice={openedWindow} {...inputs} />;
  }
}
