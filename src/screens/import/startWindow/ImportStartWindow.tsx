import { useState } from 'react';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowInitialFocus } from '#screens/kit/windows/windowLooks.ts';
import type { ImportStarting } from '#screens/listingLinks/ImportStartForm.tsx';
import { LinkOrderBody } from '#screens/listingLinks/LinkOrderBody.tsx';
import type { BundleStartPorts } from '#screens/server/imports/importStartPorts.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import {
  IMPORT_SCREEN_START_SCREEN_OPERATIONS,
  type ImportStartOrder,
  ImportStartOrderKind,
} from '../starting/importStartOrder.ts';
import { BundleOrderBody } from './BundleOrderBody.tsx';
import { ImportOrderBody } from './ImportOrderBody.tsx';

type ImportStartContext = {
  readonly ports: BundleStartPorts;
  /** In the seller's order. */
  readonly platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];
  readonly traits: readonly PlatformTraits[];
};

type ImportStartWindowInputs = Pick<ImportStarting, 'onStarted' | 'onUncertain' | 'onClose'> & {
  readonly context: ImportStartContext;
  readonly initialOrder: ImportStartOrder;
};

const TITLES: Readonly<Record<ImportStartOrderKind, string>> = {
  [ImportStartOrderKind.IMPORT]: '出品を取り込む',
  [ImportStartOrderKind.LINK]: '既存の商品に紐付ける',
  [ImportStartOrderKind.BUNDLE]: 'まとめて 1 つの商品にする',
};

/** Imports a listing as a new product, links it to one that exists, or gathers several into one. */
export function ImportStartWindow(inputs: ImportStartWindowInputs) {
  const [order, setOrder] = useState(inputs.initialOrder);
  return (
    <OperationWindow
      isOpen
      onClose={inputs.onClose}
      title={TITLES[order.kind]}
      initialFocus={WindowInitialFocus.TITLE}
    >
      <OrderBody {...inputs} order={order} onOrderChange={setOrder} />
    </OperationWindow>
  );
}

function OrderBody({
  context: { ports, ...facts },
  order,
  onOrderChange,
  ...answers
}: ImportStartWindowInputs & {
  readonly order: ImportStartOrder;
  readonly onOrderChange: (order: ImportStartOrder) => void;
}) {
  const screenOperation = IMPORT_SCREEN_START_SCREEN_OPERATIONS[order.kind];
  const starting = { ...answers, ports, screenOperation };
  switch (order.kind) {
    case ImportStartOrderKind.IMPORT:
      return <ImportOrderBody order={order} starting={starting} onOrderChange={onOrderChange} />;
    case ImportStartOrderKind.LINK:
      return <LinkOrderBody {...facts} order={order} starting={starting} />;
    case ImportStartOrderKind.BUNDLE:
      return (
        <BundleOrderBody {...facts} listings={order.listings} starting={{ ...starting, ports }} />
      );
  }
}
