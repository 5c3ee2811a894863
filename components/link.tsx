import type { ComponentProps, MouseEvent } from 'react';
import { navigate } from './router';

export interface LinkProps extends Omit<ComponentProps<'a'>, 'href'> {
  to: string;
  replace?: boolean;
}

/** An in-app link. A modified click is left to the browser: it opens a new tab or window. */
export function Link({ to, replace, onClick, ...rest }: LinkProps) {
  const follow = (event: MouseEvent<HTMLAnchorElement>) => {
    onClick?.(event);
    const modified = event.metaKey || event.ctrlKey || event.shiftKey || event.button !== 0;
    if (event.defaultPrevented || modified) return;
    event.preventDefault();
    navigate(to, { replace });
  };
  return <a href={`#${to}`} onClick={follow} {...rest} />;
}
