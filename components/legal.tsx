/*
 * Renders the legal links, one version as a sentence of consent and one as a plain row. The
 * sentence names the product's own terms in any case; the row shows them only in the online
 * edition and draws again when a probe of the server changes that answer.
 */
import { useSyncExternalStore } from 'react';
import { isOnlineEdition, serverClient } from '@/core/server';
import { OutsideLink } from './outsideLink';
import './legal.css';

/** The product's site. */
export const website = (import.meta.env.VITE_WEBSITE || 'https://tembrel.example').replace(
  /\/+$/,
  '',
);

/**
 * `website` has lost its trailing slashes, so a setting that ends in one still gives a single
 * slash before `terms`.
 */
const legalUrls = {
  terms: `${website}/terms`,
  privacy: `${website}/privacy`,
  youtubeTerms: 'https://www.youtube.com/t/terms',
  googlePrivacy: 'https://policies.google.com/privacy',
};

/** The server often answers when the page is already there. */
const followServer = (changed: () => void) => serverClient.on('probe', changed);

export function LegalAgree() {
  return (
    <p className="qn-legal">
      By continuing you agree to the <OutsideLink href={legalUrls.terms}>Terms</OutsideLink> and the{' '}
      <OutsideLink href={legalUrls.privacy}>Privacy Policy</OutsideLink>. YouTube songs play in
      YouTube’s player under the{' '}
      <OutsideLink href={legalUrls.youtubeTerms}>YouTube Terms of Service</OutsideLink>.
    </p>
  );
}

export function LegalLinks() {
  // `followServer` stands outside the component to stay the same function between renders; a new
  // one each time would make React subscribe anew.
  const online = useSyncExternalStore(followServer, isOnlineEdition);
  return (
    <p className="qn-legal">
      {online && (
        <>
          <OutsideLink href={legalUrls.terms}>Terms</OutsideLink>
          {' · '}
          <OutsideLink href={legalUrls.privacy}>Privacy Policy</OutsideLink>
          {' · '}
        </>
      )}
      <OutsideLink href={legalUrls.youtubeTerms}>YouTube Terms of Service</OutsideLink>
      {' · '}
      <OutsideLink href={legalUrls.googlePrivacy}>Google Privacy Policy</OutsideLink>
    </p>
  );
}
