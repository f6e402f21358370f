import { useState } from 'react';
import './toggleSlider.css';

interface ToggleSliderProps {
  nameForOn: string;
  nameForOff: string;
  initToggleVal: boolean;
  onToggleCallback: (isOn: boolean) => void;
}

/** An on/off switch between the names of its two states. The label that holds it names it and takes the presses. */
export function ToggleSlider({ nameForOn, nameForOff, initToggleVal, onToggleCallback }: ToggleSliderProps) {
  const [isOn, setOn] = useState(initToggleVal);
  return (
    <span className="toggle_slider">
      <span aria-hidden="true" data-current={!isOn || undefined}>
        {nameForOff}
      </span>
      <input
        type="checkbox"
        role="switch"
        aria-checked={isOn}
        checked={isOn}
        onChange={({ target }) => {
          setOn(target.checked);
          onToggleCallback(target.checked);
        }}
      />
      <span aria-hidden="true" data-current={isOn || undefined}>
        {nameForOn}
      </span>
    </span>
  );
}
