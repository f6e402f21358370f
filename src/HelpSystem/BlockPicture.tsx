import { useEffect, useRef, useState } from 'react';
import { getLogger } from '../logger';

const log = getLogger('BlockPicture');

interface BlockPictureProps {
  type: string;
  /** Draws the program that shows how the block is used, not the block itself. */
  isExample?: boolean;
}

/** Blocks as a picture inside a text. */
export function BlockPicture({ type, isExample = false }: BlockPictureProps) {
  const place = useRef<HTMLDivElement>(null);
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    let isShown = true;
    void import('./blockPictures').then(({ drawBlock, drawExample }) => {
      if (!isShown) return;
      try {
        place.current?.replaceChildren(...(isExample ? drawExample : drawBlock)(type));
      } catch (error) {
        // The words still help without their picture.
        log.error('no picture of', type, error);
        setFailed(true);
      }
    });
    return () => {
      isShown = false;
    };
  }, [type, isExample]);
  return hasFailed ? null : <div ref={place} className="block_picture" />;
}
