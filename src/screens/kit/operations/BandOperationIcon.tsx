import {
  BoxesIcon,
  CalendarClockIcon,
  CircleSlashIcon,
  CopyIcon,
  EllipsisIcon,
  HistoryIcon,
  JapaneseYenIcon,
  type LucideIcon,
  MessageSquareTextIcon,
  RefreshCwIcon,
  Trash2Icon,
  Undo2Icon,
  UploadIcon,
} from 'lucide-react';
import { BandOperationMark } from '#screens/catalogue/bands/operationBandPolicy.ts';

const ICON_OF_MARK: Readonly<Record<BandOperationMark, LucideIcon>> = {
  [BandOperationMark.LISTING]: UploadIcon,
  [BandOperationMark.WITHDRAWAL]: CircleSlashIcon,
  [BandOperationMark.PRICE]: JapaneseYenIcon,
  [BandOperationMark.SCHEDULE]: CalendarClockIcon,
  [BandOperationMark.RELISTING]: RefreshCwIcon,
  [BandOperationMark.COMMENT]: MessageSquareTextIcon,
  [BandOperationMark.COPY]: CopyIcon,
  [BandOperationMark.STOCK]: BoxesIcon,
  [BandOperationMark.RESTORATION]: Undo2Icon,
  [BandOperationMark.DELETION]: Trash2Icon,
  [BandOperationMark.MORE]: EllipsisIcon,
  [BandOperationMark.HISTORY]: HistoryIcon,
};

export function BandOperationIcon({
  mark,
  className,
}: {
  readonly mark: BandOperationMark;
  readonly className?: string;
}) {
  const Icon = ICON_OF_MARK[mark];
  return <Icon data-operation-mark={mark} aria-hidden="true" className={className} />;
}
