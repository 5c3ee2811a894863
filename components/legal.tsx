import type { ReactNode } from 'react';
import { isNative, openLink } from '@/core/platform';
import { serverClient } from '@/core/server';
import { classNames } from './classNames';
import './legal.css';

const website = (import.meta.env.VITE_WEBSITE || 'https://tembrel.example').replace(/\/+$/, '');

export const legalUrls = {
  terms: `${website}/terms`,
  privacy: `${website}/privacy`,
  youtubeTerms: 'https://www.youtube.com/t/terms',
  googlePrivacy: 'https://policies.google.com/privacy',
};

function TextLink({ href, children }: { href: string; children: ReactNode }) {
  return (
    <a
      className="qn-text-link"
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(event) => {
        if (!isNative) return;
        event.preventDefault();
        openLink(href);
      }}
    >
      {children}
    </a>
  );
}

export function LegalAgree({ className }: { className?: string }) {
  return (
    <p className={classNames('qn-legal', className)}>
      By continuing you agree to the <TextLink href={legalUrls.terms}>Terms</TextLink> and the{' '}
      <TextLink href={legalUrls.privacy}>Privacy Policy</TextLink>. YouTube songs play in YouTube’s
      player under the <TextLink href={legalUrls.youtubeTerms}>YouTube Terms of Service</TextLink>.
    </p>
  );
}

export function LegalLinks({ className }: { className?: string }) {
  const online = serverClient.config?.edition === 'online';
  return (
    <p className={classNames('qn-legal', className)}>
      {online && (
        <>
          <TextLink href={legalUrls.terms}>Terms</TextLink>
          {' · '}
          <TextLink href={legalUrls.privacy}>Privacy Policy</TextLink>
          {' · '}
        </>
      )}
      <TextLink href={legalUrls.youtubeTerms}>YouTube Terms of Service</TextLink>
      {' · '}
      <TextLink href={legalUrls.googlePrivacy}>Google Privacy Policy</TextLink>
    </p>
  );
}
