/** As Electron passes it to a listener, which may prevent what would follow. */
export function preventableEvent<Fields extends object>(fields: Fields) {
  const event = {
    ...fields,
    defaultPrevented: false,
    preventDefault: () => {
      event.defaultPrevented = true;
    },
  };
  return event;
}
