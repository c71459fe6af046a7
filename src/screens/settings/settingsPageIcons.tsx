import {
  FileTextIcon,
  type LucideIcon,
  MonitorIcon,
  ReceiptJapaneseYenIcon,
  StoreIcon,
  TagIcon,
  TruckIcon,
} from 'lucide-react';
import { SettingsPage } from './pages/settingsPages.ts';

export const SETTINGS_PAGE_ICONS: Readonly<Record<SettingsPage, LucideIcon>> = {
  [SettingsPage.PLATFORMS]: StoreIcon,
  [SettingsPage.MAIN_PC]: MonitorIcon,
  [SettingsPage.LISTING_DEFAULTS]: TruckIcon,
  [SettingsPage.PRICE]: TagIcon,
  [SettingsPage.CONTENT_TEMPLATES]: FileTextIcon,
  [SettingsPage.TAX]: ReceiptJapaneseYenIcon,
};
