/*
 * For scripts in marketplaces' pages. When the connection drops before the answer, Chromium sends a request
 * again by itself, and a message arrives twice. A body that can be read only once stops it.
 */

/** A page that came over HTTP/1 can't send a body that is read only once. */
export const DOES_PAGE_TAKE_BODY_READ_ONCE = `
!performance.getEntriesByType('navigation')[0]?.nextHopProtocol.startsWith('http/1')`.trim();

/**
 * The stream ends at once: after a body that ended late, such as a blob's, a connection that drops
 * often crashes Chromium's network process, and all requests and young cookies are lost with it.
 */
export const BODY_READ_ONCE_OF = `
(bytes) =>
  new ReadableStream({
    start: (stream) => {
      if (bytes.length > 0) stream.enqueue(bytes);
      stream.close();
    },
  })`.trim();
