/** By then, a window that has closed has given the focus back by itself. */
const WAITING_MILLISECONDS = 50;

const CONTROL = 'a[href], button, select, summary, [role=checkbox], [tabindex="0"]';

/** The browser leaves the focus nowhere when its control goes. */
export function keepFocusOverRemoval(): void {
  let focused: Element | null = null;
  let findStandIn: ReturnType<typeof standInFinderOf> | null = null;
  document.addEventListener('focusin', ({ target }) => {
    // A new screen takes the focus before the removal is heard of.
    if (target instanceof Element && target.matches('main')) return;
    focused = target instanceof Element ? target : null;
    findStandIn = focused && standInFinderOf(focused);
  });
  new MutationObserver(() => {
    if (!focused || focused.isConnected) return;
    focused = null;
    const find = findStandIn;
    setTimeout(() => {
      const { activeElement } = document;
      // A screen keeps the focus, unless it has the same control.
      const isOnScreen = activeElement?.matches('main') ?? false;
      if (activeElement !== document.body && !isOnScreen) return;
      // Without scrolling, since the seller may have read on.
      find?.(isOnScreen)?.focus({ preventScroll: true });
    }, WAITING_MILLISECONDS);
  }).observe(document.body, { childList: true, subtree: true });
}

/**
 * Remembers where a control stands. Once it has gone, the function finds who takes the focus: the same
 * control, if it was only drawn anew, else what has taken its place, the next line, what its press made
 * appear around it, or what stands before it. Never a field, which would open the keyboard of a phone.
 */
export function standInFinderOf(
  control: Element,
): (isOnlyDrawnAnew?: boolean) => HTMLElement | undefined {
  const name = nameOf(control);
  const places: Place[] = [];
  for (let child = control; child.parentElement; child = child.parentElement) {
    places.push({
      child,
      parent: child.parentElement,
      siblings: [...child.parentElement.children],
    });
  }
  return (isOnlyDrawnAnew = false) => {
    const gone = places.findLastIndex(({ child, parent }) => child.parentElement !== parent);
    const [place, ...placesAround] = places.slice(gone);
    // What stands in the body is a window, which gives the focus back by itself.
    if (gone < 0 || !place || place.parent === document.body) return undefined;
    const drawnAnew = newChildrenOf(place)
      .flatMap(controlsIn)
      .find((one) => nameOf(one) === name);
    if (drawnAnew && !drawnAnew.matches(':disabled')) return drawnAnew;
    if (drawnAnew) return enabledControlsIn(drawnAnew.parentElement)[0];
    if (isOnlyDrawnAnew || isSurrounding(place.parent)) return undefined;
    const appeared = placesAround
      .filter(({ parent }) => !isSurrounding(parent))
      .flatMap(newChildrenOf)
      .flatMap(enabledControlsIn)[0];
    return controlInPlaceOf(place) ?? appeared ?? controlBefore([place, ...placesAround]);
  };
}

/** A control or what it stands in, with its neighbours as they were. */
type Place = {
  readonly child: Element;
  readonly parent: Element;
  readonly siblings: readonly Element[];
};

function newChildrenOf({ parent, siblings }: Place): readonly Element[] {
  return [...parent.children].filter((one) => !siblings.includes(one));
}

function controlInPlaceOf(place: Place): HTMLElement | undefined {
  const { child, parent, siblings } = place;
  const isLeft = (one: Element) => one.parentElement === parent;
  const before = siblings.slice(0, siblings.indexOf(child)).findLast(isLeft);
  const inPlace = before ? before.nextElementSibling : parent.firstElementChild;
  if (!inPlace) return undefined;
  const isNextLine = inPlace.tagName === child.tagName && inPlace.className === child.className;
  return isNextLine || !siblings.includes(inPlace) ? enabledControlsIn(inPlace)[0] : undefined;
}

/** Not beyond the screen or the window in which the control stood. */
function controlBefore(places: readonly Place[]): HTMLElement | undefined {
  for (const { child, parent, siblings } of places) {
    const before = siblings
      .slice(0, siblings.indexOf(child))
      .flatMap(enabledControlsIn)
      .findLast((one) => one.isConnected);
    if (before || isSurrounding(parent)) return before;
  }
  return undefined;
}

function isSurrounding(element: Element): boolean {
  return element.matches('body, main, [role=dialog]');
}

function nameOf(control: Element): string {
  return `${control.tagName} ${control.getAttribute('aria-label') ?? control.textContent}`;
}

function enabledControlsIn(element: Element | null): readonly HTMLElement[] {
  return element ? controlsIn(element).filter((one) => !one.matches(':disabled')) : [];
}

function controlsIn(element: Element): readonly HTMLElement[] {
  return [element, ...element.querySelectorAll(CONTROL)].filter(
    (one): one is HTMLElement =>
      one instanceof HTMLElement && one.matches(CONTROL) && one.checkVisibility(),
  );
}
