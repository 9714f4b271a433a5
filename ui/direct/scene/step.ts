/** A step of the card folds, and says in its head what was chosen in it. */
export interface StepProps {
  sceneNumber: number;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
}
