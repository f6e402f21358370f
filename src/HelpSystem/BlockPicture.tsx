import { useEffect, useRef, useState } from 'react';
import { onContrastChange } from '../BlockEditor/Core/themeChoice';
import { i18n } from '../i18n';
import { untilFetched } from '../lateFiles';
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
  const [look, setLook] = useState(0);
  const { language } = i18n;
  useEffect(() => onContrastChange(() => setLook((count) => count + 1)), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: blocks have other words and colours then
  useEffect(() => {
    let isShown = true;
    setFailed(false);
    const draw = async () => {
      const { drawHelpPicture } = await import('./blockPictures');
      return isShown ? drawHelpPicture(type, isExample) : [];
    };
    untilFetched(draw)
      .then((pictures) => isShown && place.current?.replaceChildren(...pictures))
      .catch((error) => {
        // The words still help without their picture.
        log.error('no picture of', type, error);
        if (isShown) setFailed(true);
      });
    return () => {
      isShown = false;
    };
  }, [type, isExample, language, look]);
  return hasFailed ? null : <div ref={place} className="block_picture scrolls_sideways" />;
}
