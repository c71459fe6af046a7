import {
  BellIcon,
  BoxesIcon,
  CircleQuestionMarkIcon,
  CircleSlashIcon,
  LinkIcon,
  LogInIcon,
  type LucideIcon,
  PackageCheckIcon,
  RefreshCwIcon,
  ShoppingBagIcon,
  TriangleAlertIcon,
  Undo2Icon,
  UploadIcon,
} from 'lucide-react';
import { NotificationMarkPicture } from './notificationMarks.ts';

export const NOTIFICATION_MARK_ICONS: Readonly<Record<NotificationMarkPicture, LucideIcon>> = {
  [NotificationMarkPicture.SHOPPING_BAG]: ShoppingBagIcon,
  [NotificationMarkPicture.CAUTION_TRIANGLE]: TriangleAlertIcon,
  [NotificationMarkPicture.RETURN_ARROW]: Undo2Icon,
  [NotificationMarkPicture.CHAIN]: LinkIcon,
  [NotificationMarkPicture.QUESTION]: CircleQuestionMarkIcon,
  [NotificationMarkPicture.UPWARD_ARROW]: UploadIcon,
  [NotificationMarkPicture.SLASHED_CIRCLE]: CircleSlashIcon,
  [NotificationMarkPicture.ENTRANCE_ARROW]: LogInIcon,
  [NotificationMarkPicture.REFRESH]: RefreshCwIcon,
  [NotificationMarkPicture.BOXES]: BoxesIcon,
  [NotificationMarkPicture.PARCEL]: PackageCheckIcon,
  [NotificationMarkPicture.BELL]: BellIcon,
};
