import { topLayer } from './layers';
import { goBack, navigate, routeStore } from './router';

/** True when it dealt with the back press. */
type BackHandler = () => boolean;

const handlers: BackHandler[] = [];

/** Asks this handler first on a back press, until the returned function takes it out. */
export function pushBackHandler(handler: BackHandler): () => void {
  handlers.push(handler);
  return () => {
    const at = handlers.lastIndexOf(handler);
    if (at >= 0) handlers.splice(at, 1);
  };
}

/**
 * For what lies over the page, while it is open: Back is for it alone, the phone's button as well as
 * the browser's own, which asks nobody and takes the entry of the history made for it here.
 */
export function keepPage(staysOpen: () => boolean): () => void {
  const stopAsking = pushBackHandler(() => {
    staysOpen();
    return true;
  });
  const entriesOver = (): number => history.state?.qnOver ?? 0;
  const own = entriesOver() + 1;
  const isKept = () => entriesOver() >= own;
  const follow = () => {
    if (!isKept() && staysOpen()) history.forward();
  };
  history.pushState({ ...history.state, qnOver: own }, '');
  window.addEventListener('popstate', follow);
  return () => {
    stopAsking();
    window.removeEventListener('popstate', follow);
    if (isKept()) history.back();
  };
}

/** The phone's back button. False leaves it to the phone, which puts the app away. */
export function handleBack(): boolean {
  const top = topLayer();
  if (top === 'sheet' || top === 'menu') {
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    return true;
  }
  const handler = handlers.at(-1);
  if (handler) return handler();
  const { depth, path } = routeStore.getState();
  if (depth > 0) goBack();
  else if (path !== '/') navigate('/', { replace: true });
  else return false;
  return true;
}
