import { type ComponentProps, type CSSProperties, useEffect, useState } from 'react';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import './artwork.css';

type Resolver = (artworkId: string) => Promise<string | undefined>;

let resolve: Resolver = async () => undefined;

/** Start-up says how a stored picture becomes an address: the kit does not know the library. */
export function setArtworkResolver(resolver: Resolver): void {
  resolve = resolver;
}

export interface ArtworkProps extends Omit<ComponentProps<'span'>, 'children'> {
  artworkId?: string;
  /** Wins over the artwork id. */
  src?: string;
  /** Pixels. */
  size?: number;
  /** Square at the full width there is. */
  fluid?: boolean;
  /** Pixels. */
  radius?: number;
  /** Shown while there is no picture. */
  icon?: IconName;
  alt?: string;
}

export function Artwork({
  artworkId,
  src,
  size = 48,
  fluid,
  radius,
  icon = 'music',
  alt = '',
  className,
  style,
  ...rest
}: ArtworkProps) {
  const resolved = useArtworkUrl(src ? undefined : artworkId);
  const [broken, setBroken] = useState('');
  const url = src || resolved;
  return (
    <span
      className={classNames('qn-artwork', fluid && 'qn-artwork--fluid', className)}
      style={
        {
          '--size': `${size}px`,
          '--radius': radius === undefined ? undefined : `${radius}px`,
          ...style,
        } as CSSProperties
      }
      {...rest}
    >
      {url && url !== broken ? (
        <img
          className="qn-artwork__image"
          src={url}
          alt={alt}
          loading="lazy"
          decoding="async"
          draggable={false}
          onError={() => setBroken(url)}
        />
      ) : (
        <Icon name={icon} size={fluid ? 32 : Math.round(size * 0.4)} />
      )}
    </span>
  );
}

/** `keep` shows the picture before while the next one is looked up. */
export function useArtworkUrl(
  artworkId: string | undefined,
  { keep = false }: { keep?: boolean } = {},
): string | undefined {
  const [found, setFound] = useState<{ artworkId: string; url: string | undefined }>();
  useEffect(() => {
    if (!artworkId) return;
    let wanted = true;
    resolve(artworkId).then(
      (url) => {
        if (wanted) setFound({ artworkId, url });
      },
      (error: unknown) => {
        console.error('[tembrel] artwork', error);
        if (wanted) setFound(undefined);
      },
    );
    return () => {
      wanted = false;
    };
  }, [artworkId]);
  return artworkId && (keep || found?.artworkId === artworkId) ? found?.url : undefined;
}
