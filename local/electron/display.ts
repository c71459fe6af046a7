/** Whether windows can be seen, and shall be: `SELVIO_HEADLESS` keeps them away. */
export function areWindowsShown(): boolean {
  const { DISPLAY, WAYLAND_DISPLAY, SELVIO_HEADLESS } = process.env;
  const hasDisplay = process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY);
  return hasDisplay && !SELVIO_HEADLESS;
}
