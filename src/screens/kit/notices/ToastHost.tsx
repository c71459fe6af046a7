import type { CSSProperties } from 'react';
import { Toaster } from 'sonner';

/**
 * Where short notices appear, in the colours of all other notices and with the close mark in the same place.
 * They lie where nothing is pressed: the step back or to the next product, say, often follows the press that a
 * notice answers. So they lie in the middle of the top bar, and below it where they take a phone's whole width.
 */
export function ToastHost() {
  return (
    <Toaster
      position="top-center"
      offset={{ top: 8 }}
      mobileOffset={{ top: 56 }}
      richColors
      closeButton
      style={LOOK}
    />
  );
}

const LOOK = {
  fontFamily: 'inherit',
  // Toasts slide in and out over what stands above them: cut off there, but for the close button's room.
  clipPath: 'inset(-0.5rem -100vw -100vh)',
  ...colorsOf('success', 'success-ground', 'success-line', 'success'),
  ...colorsOf('info', 'fill', 'line-strong', 'ink'),
  ...colorsOf('warning', 'warning-ground', 'warning-line', 'warning'),
  ...colorsOf('error', 'danger-ground', 'danger-line', 'danger'),
  '--toast-close-button-start': 'unset',
  '--toast-close-button-end': '0',
  '--toast-close-button-transform': 'translate(35%, -35%)',
} as CSSProperties; // its type knows no custom properties

function colorsOf(toastType: string, ground: string, line: string, text: string) {
  return {
    [`--${toastType}-bg`]: `var(--color-${ground})`,
    [`--${toastType}-border`]: `var(--color-${line})`,
    [`--${toastType}-text`]: `var(--color-${text})`,
  };
}
