export * from './accountAvatar';
export * from './accountCard';
export { runAction } from './action';
export { Artwork, setArtworkResolver, useArtworkUrl } from './artwork';
export { useAsync } from './async';
export * from './avatar';
export { handleBack, keepPage, pushBackHandler } from './back';
export * from './badge';
export { BareBackdrop } from './bareBackdrop';
export * from './button';
export * from './card';
export * from './chip';
export { classNames } from './classNames';
export * from './confirmSheet';
export { CopyButton } from './copyButton';
export { downloadBlob } from './download';
export * from './emptyState';
export * from './field';
export { useFittedText } from './fitText';
export * from './form';
export { errorText, formatBytes, timeAgo } from './format';
export { useGrowing } from './growing';
export { Hint } from './hint';
export { Icon, type IconName, loadRareIcons } from './icon';
export { focusNeighbour, useKeptFocus } from './keptFocus';
export { keepKeyboardPlace } from './keyboardPlace';
export { openLayer, topLayer } from './layers';
export { useDesktopLayout, useMediaQuery } from './layout';
export {
  isFetchingAhead,
  type LazyScreen,
  lazyScreen,
  MissingCode,
  preloadWhenIdle,
  type ScreenProps,
} from './lazyScreen';
export { LegalAgree, LegalLinks, website } from './legal';
export * from './link';
export * from './logo';
export { AppleMark, GoogleMark, XMark } from './marks';
export { useModal } from './modal';
export { NotFound } from './notFound';
export { Notice } from './notice';
export { useNow } from './now';
export { OutsideLink } from './outsideLink';
export * from './page';
export { focusPageHeading, rescueFocus } from './pageHeading';
export { PageSkeleton } from './pageSkeleton';
export * from './palette';
export { platformIcons } from './platformIcons';
export { goBack, type HashRoute, matchRoute, navigate, routeStore } from './router';
export * from './row';
export { scrollBehavior, scrollRegion } from './scrollRegion';
export * from './sectionHeader';
export * from './sheet';
export * from './skeleton';
export { Slider } from './slider';
export * from './stationArt';
export { StationDial } from './stationDial';
export { useSteadyBelow } from './steadyBelow';
export * from './swatchPicker';
export * from './tabs';
export { TagInput } from './tagInput';
export { TextButton } from './textButton';
export { toast } from './toast';
export { Toaster } from './toaster';
export * from './toggle';
export { useWindowTitle } from './windowTitle';
