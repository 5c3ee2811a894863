import { type ComponentType, useEffect, useState } from 'react';

/** So long after the start nobody needs to hear of a new version. */
const quietMs = 3000;

/** The notices come once the first screen has what it needs. */
export function UpdateNotices() {
  const [host, setHost] = useState<{ Host: ComponentType }>();
  useEffect(() => {
    const timer = setTimeout(() => {
      import('@/screens/settings/updates/notices').then(
        ({ UpdateNoticesHost }) => setHost({ Host: UpdateNoticesHost }),
        () => {},
      );
    }, quietMs);
    return () => clearTimeout(timer);
  }, []);
  return host ? <host.Host /> : null;
}
