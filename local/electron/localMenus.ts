import { EventEmitter } from 'node:events';
import type { MenuItemConstructorOptions, NativeImage } from 'electron';
import { localDesktop, type MenuItemState } from './localDesktop.ts';
import { localNativeImage } from './localNativeImage.ts';

export class LocalMenu {
  readonly items: readonly MenuItemConstructorOptions[];

  constructor(items: readonly MenuItemConstructorOptions[] = []) {
    this.items = items;
  }

  static buildFromTemplate(template: readonly MenuItemConstructorOptions[]): LocalMenu {
    for (const { label, role, type } of template) {
      if (label || role || type) continue;
      throw new Error(
        'Invalid template for MenuItem: must have at least one of label, role or type',
      );
    }
    return new LocalMenu(template);
  }

  static setApplicationMenu(menu: LocalMenu | null): void {
    localDesktop.change({ applicationMenu: statesOf(menu) });
    localDesktop.handle({ 'click-application-menu': ({ label }) => clickItem(menu, label) });
  }
}

export class LocalTray extends EventEmitter {
  constructor(image: string | NativeImage) {
    super();
    const icon = typeof image === 'string' ? localNativeImage.createFromPath(image) : image;
    if (icon.isEmpty()) throw new Error(`Failed to load image from path '${image}'`);
    localDesktop.change({ tray: { toolTip: '', menu: [] } });
    localDesktop.handle({ 'click-tray': () => this.emit('click') });
  }

  setToolTip(toolTip: string): void {
    this.#change({ toolTip });
  }

  setContextMenu(menu: LocalMenu | null): void {
    this.#change({ menu: statesOf(menu) });
    localDesktop.handle({ 'click-tray-menu': ({ label }) => clickItem(menu, label) });
  }

  #change(changed: { readonly toolTip?: string; readonly menu?: readonly MenuItemState[] }): void {
    const { tray } = localDesktop.state;
    if (tray) localDesktop.change({ tray: { ...tray, ...changed } });
  }
}

function itemsOf(menu: LocalMenu | null): readonly MenuItemConstructorOptions[] {
  return menu?.items ?? [];
}

function submenuOf({ submenu }: MenuItemConstructorOptions): readonly MenuItemConstructorOptions[] {
  return Array.isArray(submenu) ? submenu : itemsOf((submenu as LocalMenu | undefined) ?? null); // every menu is made here
}

function statesOf(menu: LocalMenu | null): readonly MenuItemState[] {
  const stateOf = (item: MenuItemConstructorOptions): MenuItemState => ({
    label: item.label ?? item.role ?? '',
    submenu: submenuOf(item).map(stateOf),
  });
  return itemsOf(menu).map(stateOf);
}

function clickItem(menu: LocalMenu | null, label: string): void {
  const withSubmenu = (item: MenuItemConstructorOptions): MenuItemConstructorOptions[] => [
    item,
    ...submenuOf(item).flatMap(withSubmenu),
  ];
  const found = itemsOf(menu)
    .flatMap(withSubmenu)
    .find((item) => item.label === label && item.enabled !== false);
  if (!found) throw new Error(`The menu has no "${label}".`);
  found.click?.(found as never, undefined, {}); // what a click passes is not used
}
