import { classNames, useFittedText } from '@/components';
import './hostWords.css';

/** The line on air, whole, as large as its room allows. */
export function HostWords({ text, className }: { text: string; className?: string }) {
  const words = useFittedText<HTMLQuoteElement>(text);
  return (
    <blockquote ref={words} className={classNames('qn-host-words', className)}>
      “{text}”
    </blockquote>
  );
}
